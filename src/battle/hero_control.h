// What the player does with the hero but walking: attack, guard, keep a monster in view, use what is at hand.
//
//     Cross    attack
//     Circle   keep the nearest monster in view, or let go of it
//     R1       guard
//     Square   throw, eat or drink the selected item at hand; Left and Right select it

#pragma once

// A new floor: he does nothing, and keeps nobody in view.
void ClearHeroControl();
// Once a frame, before the hero moves.
void HeroControlStep();
// 1: he does something that keeps him on the spot.
int IsHeroBusy();
// He lies down, and only gets up if he has life left.
void HeroFalls();
// A blow that leaves him on his feet.
void HeroStaggers();

// Whatever he does ends at once, be it a leap, a charge or a throw: he stands on the ground with empty hands, and what
// he was about to use is still at hand. So it is when another member takes over, and when a scene or a floor begins or
// ends.
void StopHero();
// The fight is over, and the screen fades: nothing hurts him until his next blow has ended.
void SpareHero();
// Scenes show him in a motion, until the next one or StopHero().
void ShowHeroMotion(int motion);
