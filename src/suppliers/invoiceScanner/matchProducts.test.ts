/*
 * Runs single invoice lines against one small inventory and checks what is found, in which way and
 * with what confidence. The matcher tries package codes first, then confirmed associations, exact
 * names and similar names, while a supplier's number has to agree with the description or comes
 * last. The last test measures the text comparison alone, and its scores explain why some lines
 * stay unmatched.
 */
import { expect, test } from "vitest";
import type { InventoryProduct } from "../../goods/model/productRecord";
import type { InvoiceDraftLine } from "../invoiceReader/draftLine";
import { type LearnedProductAssociation, matchInvoiceLinesToInventory } from "./matchProducts";
import { compareMisspelt, compareNames, MatchVocabulary, normalizeMatchText } from "./matchText";

const product = (id: string, name: string, more: Partial<InventoryProduct> = {}) => ({ id, name, ...more });

/**
 * The order counts, since equally good candidates are settled in favour of the earlier one. The
 * bolt's 00123 is a plain code but the cable's abc 123 a barcode, and only a barcode can overrule
 * a name.
 */
const inventory: InventoryProduct[] = [
  product("bolt", "Tornillo", { code: "00123" }),
  product("cable", "Cable", { barcodes: [{ code: "abc 123", quantity: 1 }] }),
  product("shirt", "Camiseta", {
    barcode: "770",
    variants: [
      { id: "red", name: "Roja", barcode: "771", sku: "C-1" },
      { id: "blue", name: "Azul" },
    ],
  }),
  product("oil", "Aceite 500 ml", { barcode: "7702004001234" }),
  product("rice", "Arroz Diana 1000 g"),
  product("butter", "Mantequilla Alpina 250 g"),
  product("fruit", "Frutas", {
    componentGroup: true,
    componentItems: [{ id: "mango", name: "Mango Tommy", stock: 4 }],
  }),
  product("juice-1", "Jugo Naranja Grande"),
  product("juice-2", "Jugo Naranja Pequeño"),
];

function match(line: Partial<InvoiceDraftLine>, learned: LearnedProductAssociation[] = []) {
  const [mapping] = matchInvoiceLinesToInventory({ lines: [line as InvoiceDraftLine] }, inventory, learned);
  const { productId, variantId, componentId, matchType, matchAmbiguous, matchConfidence } = mapping ?? {};
  // Joins the filled ids, so a variant reads shirt/red and no match gives an empty text.
  const found = [productId, variantId, componentId].filter(Boolean).join("/");
  return { found, matchType, matchAmbiguous, matchConfidence };
}

// The number 00123 yields to the exact name Cable, and with Pintura blanca it is merely a proposal
// at confidence 0. The shirt's variants carry 770 too, but the shirt is listed before them. The
// 0.89 includes the bonus of 0.06 for the variant's word roja.
test.each<{ line: Partial<InvoiceDraftLine>; found: string; type: string; confidence?: number }>([
  { line: { sku: "REF-00123" }, found: "bolt", type: "code" },
  { line: { sku: "00123", description: "Tornillo galvanizado 2 mm" }, found: "bolt", type: "code" },
  { line: { sku: "00123", description: "Cable" }, found: "cable", type: "exact" },
  { line: { sku: "00123", description: "Mantequila Alpina" }, found: "butter", type: "approximate" },
  { line: { sku: "00123", description: "Pintura blanca" }, found: "bolt", type: "approximate", confidence: 0 },
  { line: { sku: "C-1", description: "Camiseta" }, found: "shirt/red", type: "code" },
  { line: { barcode: "ABC123", description: "Tornillo" }, found: "cable", type: "code" },
  { line: { barcode: "00123", description: "Cable" }, found: "cable", type: "exact" },
  { line: { sku: "7702004001234", description: "Girasol x12" }, found: "oil", type: "code" },
  { line: { sku: "123" }, found: "", type: "unmatched" },
  { line: { barcode: "ABC123" }, found: "cable", type: "code" },
  { line: { barcode: "771" }, found: "shirt/red", type: "code" },
  { line: { barcode: "770" }, found: "shirt", type: "code" },
  { line: { description: "TORNILLOS" }, found: "bolt", type: "exact", confidence: 0.98 },
  { line: { description: "Camiseta roja talla m" }, found: "shirt/red", type: "approximate", confidence: 0.89 },
  { line: { description: "Mantequila Alpina 250g" }, found: "butter", type: "approximate", confidence: 0.94 },
  { line: { description: "Aceite 1000 ml" }, found: "", type: "unmatched" },
  { line: { description: "Arroz Diana 500g" }, found: "", type: "unmatched" },
  { line: { description: "MANGO TOMMY" }, found: "fruit/mango", type: "exact" },
  { line: { description: "Mango tomy kg" }, found: "fruit/mango", type: "approximate" },
])("$line is found as $found ($type)", ({ line, found, type, confidence }) => {
  const result = match(line);
  expect(result).toMatchObject({ found, matchType: type });
  if (confidence !== undefined) expect(result.matchConfidence).toBeCloseTo(confidence, 2);
});

test("two names that are nearly as likely are said to be", () => {
  // A lead under 0.08 makes a match ambiguous, and the earlier juice is still proposed.
  expect(match({ description: "Jugo Naranja" })).toMatchObject({ found: "juice-1", matchAmbiguous: true });
  expect(match({ description: "Camiseta roja talla m" })).toMatchObject({ matchAmbiguous: false });
});

const learn = (productId: string, day: string, confirmations = 1, componentId?: string): LearnedProductAssociation => ({
  alias: "Tornillos 3/8 caja",
  productId,
  variantId: "",
  lastConfirmedAt: `2026-05-${day}`,
  confirmations,
  ...(componentId && { componentId }),
});

// The day decides before the count, so rice confirmed once on day 02 beats oil confirmed nine
// times on day 01. A full tie or a product outside the inventory leaves no association to use, and
// the similar name leads to the bolt.
test.each([
  { case: "what was confirmed last", learned: [learn("oil", "01", 9), learn("rice", "02")], found: "rice" },
  { case: "what was confirmed more often", learned: [learn("oil", "01"), learn("rice", "01", 2)], found: "rice" },
  { case: "neither of two equal ones", learned: [learn("oil", "01"), learn("rice", "01")], found: "bolt" },
  { case: "a component", learned: [learn("fruit", "01", 1, "mango")], found: "fruit/mango" },
  { case: "nothing that is gone", learned: [learn("gone", "01")], found: "bolt" },
])("earlier invoices teach $case", ({ learned, found }) => {
  expect(match({ description: "TORNILLO 3/8 caja" }, learned).found).toBe(found);
  expect(match({ sku: "9", description: "" }, learned).found).toBe("");
  // The number 770 belongs to the shirt, which is neither the confirmed product nor shares a word
  // with the line, so it is passed over.
  expect(match({ sku: "770", description: "TORNILLO 3/8 caja" }, learned).found).toBe(found);
});

test("texts are compared without accents, plurals and small words", () => {
  // Both names need the same vocabulary, because the matcher recognises common words by the
  // identity of their objects.
  const vocabulary = new MatchVocabulary();
  const compare = (one: string, other: string) => compareNames(vocabulary.prepare(one), vocabulary.prepare(other));
  expect(normalizeMatchText("  Cajas de Piñón x12und ")).toBe("caja pinon x 12");
  expect(compare("Cajas x 12", "caja 12")).toBeCloseTo(0.86, 2);
  expect(compare("Aceite 1000 ml", "Aceite 500 ml")).toBeCloseTo(0.39, 2);
  // This and the score above stay under the least score of 0.48, so a different size finds
  // nothing.
  expect(compare("Arroz Diana 500g", "Arroz Diana 1000 g")).toBeCloseTo(0.4755, 4);
  expect(compare("", "caja")).toBe(0);
  const [word, misspelt] = vocabulary.prepare("aaaaaa aaaaa").words;
  expect(word && misspelt && compareMisspelt(word, misspelt)).toBeCloseTo(8 / 9);
});
