/*
 * Checks the change from shop words to restaurant words: longer expressions first, whole words
 * only, and a capital where the original had one.
 */
import { expect, test } from "vitest";
import { applyRestaurantWording } from "./scannerTexts";

test.each([
  ["No se detectaron productos.", "No se detectaron ingredientes o preparaciones."],
  ["Productos nuevos: 2", "Nuevos ingredientes o preparaciones: 2"],
  ["Producto nuevo", "Nuevo ingrediente o preparación"],
  ["movimiento de inventario", "movimiento de existencias"],
  ["en el inventario, del inventario y al inventario", "en las existencias, de las existencias y a las existencias"],
  ["Sin stock en VENTAS", "Sin existencias en Pedidos"],
  ["El productor, los stocks y la producción", "El productor, los stocks y la producción"],
])("a restaurant reads %j as %j", (text, expected) => {
  expect(applyRestaurantWording(text, true)).toBe(expected);
  // Without the second argument the text stays as it was, so restaurant wording has to be asked
  // for.
  expect(applyRestaurantWording(text)).toBe(text);
});

// The object contains a word from the rules, yet the same object must come back.
test("what isn't text stays what it is", () => {
  const element = { type: "producto" };
  expect(applyRestaurantWording(element, true)).toBe(element);
});
