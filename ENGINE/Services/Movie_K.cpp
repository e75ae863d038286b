/*
 * Keeps the list of movies that play inside the game and passes pause, fade, volume and colour on
 * to them. Play creates a movie, opens it and holds the console; a movie that ends calls Remove
 * through its own Stop, and the console is released once the list is empty. Colour and volume are
 * also stored here for movies that start later.
 */
#include "Services/Movie_K.h"

#include "Kernel/ClassManager_K.h"
#include "Kernel/Console_K.h"
#include "Kernel/DbPath_K.h"
#include "Kernel/Globals_K.h"
#include "Services/MovieManipulator_K.h"

namespace {

bool PlayMovieCommand()
{
    if (gData.Cons->GetCount() < 2)
        return false;
    gData.MovieMgr->PlayFullScreen(std::string(gData.Cons->GetText(1)), gData.Cons->GetCount() > 2 && gData.Cons->GetInt(2) == 1);
    return true;
}

}  // namespace

/// From the last to the first: one that stops leaves the list.
template <class Action>
void Movie_K::ForEach(Action action) const
{
    for (int i = Movies.GetCount() - 1; i >= 0; --i)
        if (MovieManipulator_K* movie = Movies[i].Get())
            action(*movie);
}

bool Movie_K::Init()
{
    gData.Cons->AddCommand("PlayMOVie", &PlayMovieCommand, " MovieName");
    return true;
}

void Movie_K::Close()
{
    ForEach([](MovieManipulator_K& movie) { movie.Stop(false); });
}

void Movie_K::MarkUsed()
{
    ForEach([](MovieManipulator_K& movie) { movie.MarkUsed(); });
}

bool Movie_K::Play(std::string_view name, FlagSet<MovieFlag> flags)
{
    if (gData.EngineFlags.Has(EngineFlag::MoviesOff)) {
        Console_K::Print("Movie disabled, skipping...");
        return false;
    }
    // The object is named after the name part of the path, so FindMovie needs that part and not
    // the whole path.
    const HandleTo<MovieManipulator_K> movie(
        gData.ClassMgr->NewObjectNamed(K_NameCrc("MovieManipulator_K"), K_NameCrc(K_SplitPath(name).Name)));
    if (!movie)
        return false;
    Console_K::Print("Movie_K::Play");
    movie->Color = Color;
    movie->SetVolume(Volume);
    if (!movie->Open(name, flags))
        return false;
    // Only a movie that has opened gets into the list and holds the console, so a failure above
    // leaves nothing to undo.
    Movies.Add(movie);
    movie->SetGroup(UpdateGroup::Movie);
    movie->ActivateDraw(ManipulatorDraw_K::ScreenLayer);
    gData.Cons->Hold(ConsoleHold::Movie);
    return true;
}

void Movie_K::Remove(HandleTo<MovieManipulator_K> movie)
{
    for (int i = Movies.GetCount() - 1; i >= 0; --i)
        if (Movies[i] == movie) {
            movie->DeactivateDraw();
            Movies.Remove(i);
        }
    // The console stays held as long as another movie is listed, even a suspended one.
    if (Movies.IsEmpty())
        gData.Cons->Release(ConsoleHold::Movie);
}

void Movie_K::Pause(bool on)
{
    ForEach([=](MovieManipulator_K& movie) { movie.Pause(on); });
}

void Movie_K::FadeOut(float duration)
{
    ForEach([=](MovieManipulator_K& movie) { movie.FadeOut(duration); });
}

HandleTo<MovieManipulator_K> Movie_K::FindMovie(std::string_view name) const
{
    HandleTo<MovieManipulator_K> found;
    ForEach([&](MovieManipulator_K& movie) {
        // The walk starts at the end of the list, so the latest match wins. An empty name takes
        // the latest movie that has a file open, which leaves out suspended ones.
        if (found.IsNull() && (name.empty() ? movie.IsPlaying() : movie.GetNameId() == K_NameCrc(name)))
            found = &movie;
    });
    return found;
}

void Movie_K::SuspendAll(bool reopen)
{
    ForEach([=](MovieManipulator_K& movie) {
        movie.Stop(true);
        // The stopped movies stay in the list. ResumeAll opens only those with this flag, and Open
        // clears it again.
        movie.Reopens = reopen;
    });
}

void Movie_K::ResumeAll()
{
    ForEach([](MovieManipulator_K& movie) { movie.Reopen(); });
}

bool Movie_K::IsSuspended() const
{
    return std::any_of(Movies.begin(), Movies.end(), [](HandleTo<MovieManipulator_K> movie) { return movie && movie->Reopens; });
}

void Movie_K::SetColor(const Vec4f& rgba)
{
    Color = rgba;
    ForEach([&](MovieManipulator_K& movie) { movie.Color = rgba; });
}

void Movie_K::SetVolume(float volume)
{
    Volume = volume;
    ForEach([=](MovieManipulator_K& movie) { movie.SetVolume(volume); });
}
