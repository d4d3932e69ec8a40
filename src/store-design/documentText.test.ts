/*
 * Checks how typed texts become clean texts, ids and slugs, and how JSON copies are made. The long
 * titles test the limits of 80 characters for an id and 50 for a unique slug, above all where a
 * cut lands next to a dash.
 */
import { expect, test } from "vitest";
import {
  cleanPremiumText,
  clonePremiumJson,
  makeUniquePremiumId,
  makeUniquePremiumSlug,
  readPremiumTextSetting,
  toPremiumId,
  toPremiumSlug,
} from "./documentText";

test("a typed text keeps its lines and loses what nobody can see", () => {
  expect(cleanPremiumText(" Hola\u0000\u007f\n\tmundo ")).toBe(" Hola\n\tmundo ");
  expect(cleanPremiumText("Arreglos", 4)).toBe("Arre");
});

test("only a text that nobody has written takes its fallback", () => {
  expect(readPremiumTextSetting({ title: "" }, "title", "Contacto")).toBe("");
  expect(readPremiumTextSetting({}, "title", "Contacto")).toBe("Contacto");
});

// The id keeps capitals, but \w doesn't match "ó", which becomes a dash. The slug loses its
// accents before the same step, so there "ó" stays as "o".
test.each([
  { text: " Mi sección 1 ", id: "Mi-secci-n-1", slug: "mi-seccion-1" },
  { text: "¡¡!!", id: "section", slug: "" },
  { text: undefined, id: "section", slug: "" },
])("$text is $id inside, and $slug in an address", ({ text, id, slug }) => {
  expect(toPremiumId(text)).toBe(id);
  expect(toPremiumSlug(text)).toBe(slug);
});

// In the second title, the cut after 50 characters falls right behind a dash, which is dropped.
// This leaves a slug of 49 letters, and the next one has 48 letters and "-2".
test.each([
  "Arreglos florales para bodas y quinceaños en Medellín y en todo el valle de Aburrá",
  `${"a".repeat(49)} ${"a".repeat(29)} b`,
  `${"a".repeat(47)} ${"a".repeat(29)} b c`,
])("pages with the same long title «%s» have names of their own, which their limits don't cut off", (title) => {
  const ids = new Set<string>();
  const slugs = new Set<string>();
  for (let page = 0; page < 12; page++) {
    ids.add(makeUniquePremiumId(title, ids));
    slugs.add(makeUniquePremiumSlug(title, slugs));
  }
  expect([ids.size, slugs.size]).toEqual([12, 12]);
  for (const id of ids) expect(toPremiumId(id)).toBe(id);
  for (const slug of slugs) expect(toPremiumSlug(slug)).toBe(slug);
  for (const slug of slugs) expect(slug.length).toBeLessThanOrEqual(50);
});

test("a copy shares nothing with its original, and what can't be written is empty", () => {
  const original = { items: [{ title: "Compra segura" }] };
  const copy = clonePremiumJson(original);
  expect(copy).toEqual(original);
  expect(copy.items).not.toBe(original.items);
  // JSON.stringify throws on a record that contains itself, and the copy is then an empty record.
  const endless: { self?: unknown } = {};
  endless.self = endless;
  expect(clonePremiumJson(endless)).toEqual({});
});
