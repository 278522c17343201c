// The cameras of somebody who walks: one that follows the hero and keeps out of walls, and one that looks out of his
// eyes. R2 changes between them.

#pragma once

class CCamera;
class CCameraFollow;
class CCharacter;
class CEditGround;

// 1: the player looks through the hero's eyes.
int EdCheckViewMode();
void EdViewModeOff();
// Puts the eyes' camera where the hero's head is.
void EdEyeCamera(CCamera& view, const CCharacter& hero);
// Which way the eyes look: heading, and pitch with down above 0.
float EdAGetViewAngleH();
float EdAGetViewAngleV();
void EdASetViewAngle(float heading, float pitch);

// After its step, in a place of rooms: on this side of whatever stands between it and the hero.
void EdStayInRoom(CCameraFollow& camera, CEditGround& ground);

// As near and low as a walker's camera is, after an event had it.
void EdInitCameraParam(CCameraFollow* camera);
