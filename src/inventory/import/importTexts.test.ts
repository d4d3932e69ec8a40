/*
 * Checks that store texts are reworded for restaurants and that photo counts and prices read
 * correctly.
 */
import { expect, test } from "vitest";
import { catalogImportRestaurantCopy, catalogImportStoreCopy, formatImportPrice } from "./importTexts";
import { toRestaurantWording } from "./restaurantWording";

// In the last case only whole words change: "catalogosviejos" merely begins like a replaced word
// and has to stay.
test.each([
  ["Importar Productos del Catálogo", "Importar platos o bebidas del menú"],
  [
    "No fue posible analizar este catalogo. Intenta nuevamente.",
    "No fue posible analizar este menú. Intenta nuevamente.",
  ],
  ["Separa productos, fotos, variables y opcionales.", "Separa platos o bebidas, fotos, presentaciones y adiciones."],
  ["Subproductos en stock: minicatálogos y catalogosviejos", "Subproductos en existencias: minimenú y catalogosviejos"],
])("a restaurant reads %s in its own words", (text, adapted) => {
  expect(toRestaurantWording(text)).toBe(adapted);
});

test("photos that joined a product are counted, and so are those that didn't", () => {
  // The calls cover both branches: photos added, where an empty name falls back to a general one,
  // and none added.
  const { mergedPhotos } = catalogImportStoreCopy;
  expect(mergedPhotos(1, 2, "Arepa")).toBe("1 foto añadida a Arepa. 2 no se añadieron.");
  expect(mergedPhotos(2, 0, "")).toBe("2 fotos añadidas a el producto existente.");
  expect(mergedPhotos(0, 0, "Arepa")).toBe("El producto ya tenia esas fotos.");
  expect(catalogImportRestaurantCopy.mergedPhotos(0, 3)).toBe(
    "El plato o bebida ya tenía esas fotos o 3 no pudieron añadirse.",
  );
});

test("prices are grouped, and never below nothing", () => {
  // `map` also passes the index and the array, which `formatImportPrice` ignores because it takes
  // one parameter.
  expect([1_250_000, -5, undefined].map(formatImportPrice)).toEqual(["$ 1.250.000", "$ 0", "$ 0"]);
});
