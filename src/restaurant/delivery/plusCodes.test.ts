/*
 * Checks plus codes from pasted text to a place on the map and back. The first table covers the
 * cleaning of the text alone, the later ones the encoding of a point, the completion of short
 * codes around a reference and the reasons for a refusal. The last test runs 500 computed places
 * through the whole circle, so that the encoder and the resolver are held against each other and
 * not just against written examples.
 */
import { expect, test } from "vitest";
import { encodePlusCode, resolvePlusCode } from "./plusCodes";
import { normalizePlusCodeText } from "./plusCodeText";

test.each([
  { pasted: " plus code: 67p4c2x2+x2, Bogotá", code: "67P4C2X2+X2" },
  { pasted: "Código Plus 67P4 C2X2+X2", code: "67P4C2X2+X2" },
  { pasted: "https://plus.codes/67P4C2X2%2BX2/", code: "67P4C2X2+X2" },
  { pasted: "https://plus.codes/%", code: "HTTPS://PLUS.CODES/%" },
  { pasted: null, code: "" },
])("$pasted is $code", ({ pasted, code }) => {
  expect(normalizePlusCodeText(pasted)).toBe(code);
});

// The coordinates are the centers of their areas, or the way back couldn't give them again:
// 8FVC2222+22 begins at latitude 47 and is 0.000125 degrees high, so its center lies at
// 47.0000625.
test.each([
  { latitude: 47.0000625, longitude: 8.0000625, code: "8FVC2222+22" },
  { latitude: 20.3700625, longitude: 2.7821875, code: "7FG49QCJ+2V" },
  { latitude: -41.2730625, longitude: 174.7859375, code: "4VCPPQGP+Q9" },
  { latitude: 4.6486875, longitude: -74.0998125, code: "67P7JWX2+F3" },
])("$code lies at $latitude, $longitude", ({ latitude, longitude, code }) => {
  expect(encodePlusCode({ latitude, longitude })).toBe(code);
  expect(resolvePlusCode(code)).toEqual({ valid: true, reason: "", plusCode: code, center: { latitude, longitude } });
});

// The first "22+" needs a step to the neighbour: the reference's own digits give 8FJFV222+ with
// its center at 42.85125, more than half of the 0.05 degree step below 42.899, so the code moves
// up to 42.90125 and V becomes W.
test.each([
  { code: "9QCJ+2VX", near: [51.3852125, -1.217765625], whole: "9C3W9QCJ+2VX" },
  { code: "CJ+2VX", near: [51.3708675, -1.217765625], whole: "9C3W9QCJ+2VX" },
  { code: "22+", near: [42.899, 9.012], whole: "8FJFW222+" },
  { code: "22+", near: [14.95125, -23.5001], whole: "796RXG22+" },
  // Nothing lies beyond the pole.
  { code: "2222+22", near: [89.6, 0], whole: "CFX22222+22" },
])("$code near $near is $whole", ({ code, near: [latitude = 0, longitude = 0], whole }) => {
  expect(resolvePlusCode(code, { latitude, longitude })).toMatchObject({ valid: true, plusCode: whole });
});

test.each([
  { code: "", reason: "required" },
  { code: "JWX2+F3", reason: "reference_required" },
  { code: "+", reason: "invalid" },
  { code: "67P7JWX2", reason: "invalid" },
  { code: "67P7JWX2+F", reason: "invalid" },
  { code: "67P7JWA2+F3", reason: "invalid" },
  { code: "67P70000+F3", reason: "invalid" },
  { code: "00000000+", reason: "invalid" },
  { code: "X2P7JWX2+F3", reason: "invalid" },
])("$code is refused: $reason", ({ code, reason }) => {
  // With half a reference, a short code is as lost as with none. The form is checked first, so a
  // malformed code is "invalid" whatever the reference.
  expect(resolvePlusCode(code, { latitude: null, longitude: -74 })).toMatchObject({
    valid: false,
    reason,
    center: null,
  });
  expect(encodePlusCode({ latitude: null, longitude: -74 })).toBe("");
});

test("each place of the map is found again by its code", () => {
  for (let step = 0; step < 500; step++) {
    const place = { latitude: ((step * 37.123456) % 180) - 90, longitude: ((step * 71.654321) % 359) - 180 };
    const code = encodePlusCode(place);
    const { center } = resolvePlusCode(code);
    // Half an area is 0.0000625 degrees, the farthest a place can lie from its center. Without a
    // center, 999 makes the test fail.
    expect(Math.abs((center?.latitude ?? 999) - place.latitude), code).toBeLessThan(0.00007);
    expect(Math.abs((center?.longitude ?? 999) - place.longitude), code).toBeLessThan(0.00007);
    // Without its first four digits a code repeats at each degree, so 0.2 degrees stay within the
    // half degree that still leads back.
    const nearby = { latitude: place.latitude, longitude: place.longitude + 0.2 };
    expect(resolvePlusCode(code.slice(4), nearby).plusCode).toBe(code);
  }
});
