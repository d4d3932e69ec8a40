/*
 * Checks the reading of a photographed menu without running text recognition: the verdict on the
 * photo's quality, the choice between two readings, the messages when no dish is found, and the
 * refusal of unsuitable files. Readings are written by hand as text with a confidence, and one
 * good verdict is shared by the tests that build results.
 */
import { expect, test } from "vitest";
import { assessPhotoReadability, measureLight } from "./photoReadability";
import { buildPhotoResult, importCatalogPhoto, scoreOcrReading } from "./readPhoto";

const sharp = { width: 3_000, height: 4_000, contrast: 50, edgeStrength: 12, clippedRatio: 0.1 };
const readability = assessPhotoReadability(sharp);

// A small photo alone only lowers the trust to medium, and blur on top of it makes it low. Glare
// is enough for low by itself. A width that isn't a number also gives low, but without a reason.
test.each([
  { photo: "a sharp one", statistics: sharp, level: "high", reasons: [] },
  {
    photo: "a small one",
    statistics: { ...sharp, width: 400, height: 300 },
    level: "medium",
    reasons: ["resolucion_baja"],
  },
  {
    photo: "a small and blurred one",
    level: "low",
    reasons: ["resolucion_baja", "detalle_bajo"],
    statistics: { ...sharp, width: 400, height: 300, edgeStrength: 3.1 },
  },
  {
    photo: "a shining one",
    level: "low",
    reasons: ["reflejo_o_exposicion"],
    statistics: { ...sharp, contrast: 23, clippedRatio: 0.73 },
  },
  { photo: "none at all", statistics: { ...sharp, width: Number.NaN }, level: "low", reasons: [] },
])("$photo is read with $level trust", ({ statistics, level, reasons }) => {
  expect(assessPhotoReadability(statistics)).toMatchObject({ level, reasons });
});

test("light is measured between neighbours and from the middle", () => {
  const [black, white] = [
    [0, 0, 0, 255],
    [255, 255, 255, 255],
  ] as const;
  // Four RGBA pixels form a chessboard. Every neighbour differs by 255, each pixel lies 127.5 from
  // the mean, and all are at an extreme, hence a clipped ratio of 1.
  const data = Uint8ClampedArray.from([black, white, white, black].flat());
  expect(measureLight({ data, width: 2, height: 2 })).toEqual({ contrast: 127.5, edgeStrength: 255, clippedRatio: 1 });
});

const menu = { text: "Sopa del día\n$ 9.000\nCon arroz y jugo natural", confidence: 88 };

test("the better reading counts, and says how far it can be trusted", () => {
  const poor = { text: "S0pa 9", confidence: 40 };
  // The text has 45 characters, so the score is 88 + 5.625 = 93.625.
  expect(scoreOcrReading(menu)).toBeCloseTo(88 + 45 / 8);
  // The poor reading scores 40 + 6 / 8 = 40.75, so the second one is used and `enhanced` is false.
  // With a sharp photo and a confidence of 88, the product keeps its own confidence.
  expect(buildPhotoResult("carta.jpg", readability, poor, menu)).toMatchObject({
    source: { type: "image", title: "carta.jpg", readability: "high", enhanced: false },
    products: [{ name: "Sopa del día", price: 9_000, confidence: "medium", evidence: [{}, { confidence: "medium" }] }],
  });
  // 61 is just under the 62 that a result needs, so even a sharp photo gives low confidence.
  // `enhanced` is true because there is no second reading.
  const unsure = buildPhotoResult("carta.jpg", readability, { ...menu, confidence: 61 });
  expect(unsure).toMatchObject({
    source: { enhanced: true },
    products: [{ confidence: "low", evidence: [{}, { source: "image-ocr", confidence: "low" }] }],
  });
});

test("without dishes the person learns whether another photo helps", () => {
  const dark = { ...readability, likelyUnreadable: true };
  const tell = (text: string, verdict = dark) => buildPhotoResult("x", verdict, { text, confidence: 90 }).message;
  // Eleven characters are fewer than 24, which makes the reading weak despite its confidence of
  // 90. The photo is blamed only if it was also judged unreadable.
  expect(tell("Bienvenidos")).toContain("La foto no es legible");
  expect(tell("Bienvenidos", readability)).toContain("La foto se pudo leer");
  // With 36 characters the reading is no longer weak, so the dark photo isn't blamed.
  expect(tell("Bienvenidos a la cocina de la abuela")).toContain("La foto se pudo leer");
});

test("what is no photo, or too large, is refused", async () => {
  // A plain object is enough, because the checks read only the type and size before they throw.
  const photo = (type: string, size: number) => ({ type, size }) as File;
  await expect(importCatalogPhoto(photo("image/gif", 1))).rejects.toThrow("Selecciona una foto JPG, PNG o WEBP.");
  // 18 MB are 18,874,368 bytes, so this is one byte too many. The next case has exactly the limit
  // and a type in capitals, and passes both checks to fail at the missing `createImageBitmap`.
  await expect(importCatalogPhoto(photo("image/jpeg", 18_874_369))).rejects.toThrow("limite seguro de 18 MB");
  await expect(importCatalogPhoto(photo("IMAGE/PNG", 18_874_368))).rejects.toThrow("Este dispositivo no permite");
});
