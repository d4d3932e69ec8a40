/*
 * Checks how many chosen files are accepted and which notice comes with them, using the shop
 * wording. Products accept everything and are warned about the surplus, whereas the other subjects
 * are cut off at their limit.
 */
import { expect, test } from "vitest";
import { selectPhotos } from "./photoSelection";

// A product with 24 photos that gets 2 more has 26, one above its limit of 25. Cases without
// `notice` expect none, even when the limit is reached exactly.
test.each([
  { subject: "variant", has: 1, chosen: 5, accepted: 2, notice: "Quorvi permite hasta 3 fotos por variable." },
  { subject: "variant", has: 1, chosen: 2, accepted: 2 },
  { subject: "addon", has: 15, chosen: 1, accepted: 0, notice: "Quorvi permite hasta 15 fotos por opcional." },
  { subject: "component", has: 0, chosen: 2, accepted: 1, notice: "Quorvi permite una foto por componente." },
  { subject: "product", has: 20, chosen: 5, accepted: 5 },
  {
    subject: "product",
    has: 24,
    chosen: 2,
    accepted: 2,
    notice: "Seleccion recibida. El producto quedara pasado por 1 foto; elimina excedentes antes de guardar.",
  },
  {
    subject: "product",
    has: 26,
    chosen: 1,
    accepted: 1,
    notice: "Seleccion recibida. El producto quedara pasado por 2 fotos; elimina excedentes antes de guardar.",
  },
] as const)("a $subject with $has photos takes $accepted of $chosen more", ({ subject, has, chosen, ...expected }) => {
  const photos = Array.from({ length: chosen }, () => new File([], "foto", { type: "image/jpeg" }));
  // Put first, so that it would take up room or count as surplus if the type weren't checked
  // before counting.
  const invoice = new File([], "factura", { type: "application/pdf" });
  const { accepted, notice } = selectPhotos([invoice, ...photos], subject, has, false);
  expect(accepted).toEqual(photos.slice(0, expected.accepted));
  expect(notice?.text).toBe("notice" in expected ? expected.notice : undefined);
});
