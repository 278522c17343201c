/*
 * Pins down the conventions of the matrix functions with small cases that can be reckoned by hand:
 * which way a rotation turns, that an inverse multiplies back to the unit matrix, and where a
 * shadow falls.
 */
#include "platform/vu0.h"

#include <gtest/gtest.h>

#include <cmath>

static void ExpectNear(const Vector& a, const Vector& b) {
    for (int i = 0; i < 4; i++) EXPECT_NEAR(a[i], b[i], 1e-5f) << "component " << i;
}

TEST(Vu0, TurnsRightHandedAboutEachAxis) {
    const float quarter = std::acos(0.0f);
    Matrix m;
    Vector v;
    sceVu0RotMatrixY(m, kUnitMatrix, quarter);
    sceVu0ApplyMatrix(v, m, {0, 0, 1, 0});
    ExpectNear(v, {1, 0, 0, 0});
    sceVu0RotMatrixX(m, kUnitMatrix, quarter);
    sceVu0ApplyMatrix(v, m, {0, 1, 0, 0});
    ExpectNear(v, {0, 0, 1, 0});
    sceVu0RotMatrixZ(m, kUnitMatrix, quarter);
    sceVu0ApplyMatrix(v, m, {1, 0, 0, 0});
    ExpectNear(v, {0, 1, 0, 0});
}

TEST(Vu0, InverseUndoesTurnScaleAndMove) {
    Matrix m{{{2, 0, 0, 0}, {0, 3, 0, 0}, {0, 0, 0.5f, 0}, {0, 0, 0, 1}}};
    sceVu0RotMatrixX(m, m, 0.4f);
    sceVu0RotMatrixY(m, m, -1.1f);
    // The move is set last, as a rotation applied afterwards would turn it too.
    m[3] = {5, -6, 7, 1};
    Matrix inverse, product;
    sceVu0InversMatrix(inverse, m);
    sceVu0MulMatrix(product, inverse, m);
    for (int i = 0; i < 4; i++) ExpectNear(product[i], kUnitMatrix[i]);
}

TEST(Vu0, ShadowLandsOnThePlaneAlongTheLight) {
    Matrix shadow;
    // The plane y = 2.
    sceVu0DropShadowMatrix(shadow, {1, -2, 0, 0}, {0, 0.5f, 0, 0});
    Vector v;
    sceVu0ApplyMatrix(v, shadow, {3, 6, 4, 1});
    ExpectNear(v, {5, 2, 4, 1});
}
