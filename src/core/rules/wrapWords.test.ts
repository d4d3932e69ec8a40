/*
 * Checks line breaking with a measure that counts each character as one.
 */
import { expect, test } from "vitest";
import { wrapWords } from "./wrapWords";

// In the fifth row "maracuyá" finds no line left and is dropped, yet "y" still fits: "de mango y"
// is exactly ten.
test.each([
  { text: "", lines: [""] },
  { text: "Ana  Ruiz", lines: ["Ana Ruiz"] },
  { text: "Queso a $\u00a022.900", lines: ["Queso a", "$\u00a022.900"] },
  { text: "Desayuno con frutas frescas y té", lines: ["Desayuno", "con frutas"] },
  { text: "Desayuno de mango maracuyá y té", lines: ["Desayuno", "de mango y"] },
  { text: "Otorrinolaringología infantil", lines: ["Otorrinolaringología", "infantil"] },
])("«$text» in two lines of ten letters", ({ text, lines }) => {
  expect(wrapWords(text, { width: 10, maxLines: 2 }, ({ length }) => length)).toEqual(lines);
});
