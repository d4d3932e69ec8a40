/*
 * Pins down the rules for pictures of a store: which files are accepted, how heavy they may be,
 * which sizes bring advice, and where a picture is stored. Faults and advice are compared as full
 * Spanish sentences, with an empty text or an empty list when there is nothing to say.
 */
import { expect, test } from "vitest";
import {
  buildPremiumAssetStoragePath,
  checkPremiumAssetDimensions,
  findPremiumAssetFault,
  findPremiumAssetWeightFault,
} from "./assetRules";

const WRONG_TYPE = "Solo se permiten imagenes JPG, PNG o WEBP.";

// The two SVG rows show that the type is judged before the name: an SVG type gets the general
// message, and only an SVG name under an accepted type gets its own. Rows without a size count as
// 1 byte, so that they aren't refused as empty.
test.each([
  { name: "foto.jpeg", type: "image/jpeg", fault: "" },
  { name: "Foto 1.PNG", type: "image/png", fault: "" },
  { name: "foto.png", type: "image/jpeg", fault: "La extension no coincide con el MIME validado." },
  { name: "foto", type: "image/jpeg", fault: "La imagen debe tener extension jpg, jpeg, png o webp." },
  { name: "logo.svg", type: "image/svg+xml", fault: WRONG_TYPE },
  { name: "logo.svg", type: "image/png", fault: "SVG no esta permitido sin sanitizacion formal." },
  { name: "foto.heic", type: "image/heic", fault: WRONG_TYPE },
  { name: "foto.webp", type: "image/webp", size: 0, fault: "El archivo esta vacio." },
])("$name of type $type: '$fault'", ({ name, type, size = 1, fault }) => {
  expect(findPremiumAssetFault({ name, type, size })).toBe(fault);
});

// The limit itself still passes: 1,048,576 bytes is exactly 1 MB, and one byte more is refused.
// For a cover, 3,145,729 is 3 * 1,048,576 + 1.
test("each kind has a weight of its own", () => {
  expect(findPremiumAssetWeightFault({ size: 1_048_576 }, "logo")).toBe("");
  expect(findPremiumAssetWeightFault({ size: 1_048_577 }, "logo")).toBe("logo supera el limite de 1 MB.");
  expect(findPremiumAssetWeightFault({ size: 3_145_729 }, "cover")).toBe("portada supera el limite de 3 MB.");
});

const NOT_SQUARE = "El logo no es cuadrado; podria verse recortado.";
const SMALL_COVER = "La resolucion recomendada para portada es 1200x500px. Quorvi adaptara la imagen automaticamente.";

// A logo may be slightly off square: 1,000 by 850 passes and 1,000 by 700 doesn't. A cover one
// pixel too narrow gets advice even though it is high enough.
test.each([
  { type: "logo", size: [300, 300], advice: [] },
  { type: "logo", size: [1_000, 850], advice: [] },
  { type: "logo", size: [1_000, 700], advice: [NOT_SQUARE] },
  { type: "cover", size: [1_199, 900], advice: [SMALL_COVER] },
  { type: "cover", size: [1_200, 500], advice: [] },
] as const)("a $type of $size is advised $advice", ({ type, size: [width, height], advice }) => {
  expect(checkPremiumAssetDimensions({ width, height }, type)).toEqual(advice);
});

test("a picture gets a place of its own, in a store whose id can be one", () => {
  const build = (storeId: string) => buildPremiumAssetStoragePath(storeId, "logo", "image/jpeg");
  expect(build(" s1 ")).toMatch(/^premiumStores\/s1\/brand\/logo\/[\w-]{8,24}\.jpg$/);
  expect(build("s1")).not.toBe(build("s1"));
  // The id becomes a folder in the path, so spaces inside it, dots and slashes are refused;
  // `s1/../s2` could otherwise point at another store. Spaces around it are trimmed, as with " s1
  // " above.
  for (const storeId of ["", "mi tienda", "s.1", "s1/../s2", "s".repeat(161)]) {
    expect(() => build(storeId), storeId).toThrow("StoreId invalido para asset premium.");
  }
});
