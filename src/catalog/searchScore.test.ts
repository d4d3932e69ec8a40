/*
 * Checks the search scores with one product as the fixed example, then the ranking built on them.
 * The score table runs from the weakest answer to the best title match and down through its
 * fallbacks, so a changed threshold shows which kind of match moved.
 */
import { expect, test } from "vitest";
import { rankItemsBySearch, scoreSearchMatch } from "./searchScore";

/**
 * The accents, the comma and the hyphen are there to be ignored by the search. "azulalgodon"
 * scores 250 only because "Azul" ends the title and "Algodón" begins the next text.
 */
const shirt = { title: "Camisa Azul", additionalValues: ["Algodón suave, peinado", undefined, "REF-12"] };

test.each([
  { query: " - ", score: 1 },
  { query: "camisa azul", score: 1_200 },
  { query: "CAMÍSA", score: 1_100 },
  { query: "azul", score: 1_000 },
  { query: "azul camisa", score: 900 },
  { query: "camisa algodon", score: 720 },
  { query: "algodon", score: 500 },
  { query: "ref12", score: 500 },
  { query: "peinado algodon", score: 400 },
  { query: "azulalgodon", score: 250 },
  { query: "camisa lana", score: 0 },
])("«$query» finds a blue shirt with $score", ({ query, score }) => {
  expect(scoreSearchMatch(shirt, query)).toBe(score);
});

test("codes are found however they are written, and a single letter only where it stands", () => {
  expect(scoreSearchMatch({ title: "AB12" }, "ab-12")).toBe(1_000);
  expect(scoreSearchMatch({ title: "Pan" }, "x")).toBe(0);
});

test("the best answer comes first, and equal ones keep their order", () => {
  // For "queso", the exact title scores 1_200, the two titles that contain it tie at 1_000, and
  // "Café" scores 0 and drops out. A blank query scores 1 for each item, so all four stay in
  // place.
  const items = ["Pan de queso", "Café", "Queso", "Arepa de queso"].map((title) => ({ title }));
  const rank = (query: string) => rankItemsBySearch(items, query, (item) => item).map(({ title }) => title);
  expect(rank("queso")).toEqual(["Queso", "Pan de queso", "Arepa de queso"]);
  expect(rank(" ")).toEqual(items.map(({ title }) => title));
});
