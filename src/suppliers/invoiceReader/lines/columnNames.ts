export type ColumnKey = "sku" | "description" | "quantity" | "unitPrice" | "lineTotal" | "discount" | "tax";

type Meaning = ColumnKey | "price or total" | "value" | "other";

const UNIT_PRICE = /precio|price|unitario|vr?\.?\s*unit|(?<![a-z])unit(?![a-z])/i;
const LINE_TOTAL = /total|importe|bruto|amount/i;

/** The first that fits is meant: a "descuento detalle" is a discount, and describes nothing. */
const MEANINGS: readonly [Meaning, (heading: string) => boolean][] = [
  ["description", (heading) => /descrip/i.test(heading)],
  ["discount", (heading) => /descuento|dcto|dto|discount/i.test(heading)],
  ["sku", (heading) => /^(?:c[oó]d(?:igo)?|code|sku|ref|referencia|item)(?![a-z])/i.test(heading)],
  ["quantity", (heading) => /(?<![a-z])(?:cant|cantidad|qty|quantity)(?![a-z])/i.test(heading)],
  ["price or total", (heading) => UNIT_PRICE.test(heading) && LINE_TOTAL.test(heading)],
  ["unitPrice", (heading) => UNIT_PRICE.test(heading)],
  ["tax", (heading) => /iva|impuesto|tax/i.test(heading)],
  ["lineTotal", (heading) => LINE_TOTAL.test(heading)],
  ["description", (heading) => /product|art[ií]culo|detalle|concepto/i.test(heading)],
  ["value", (heading) => /^(?:valor|vr|vlr)\.?$/i.test(heading)],
];

/** Which heading names which column. None where they don't tell what was bought, how much of it, and for how much. */
export function chooseColumns(headings: readonly string[]): Map<ColumnKey, number> | null {
  const meanings = headings.map((heading) => MEANINGS.find(([, fits]) => fits(heading))?.[0] ?? "other");
  const lineTotal = findLineTotal(meanings);
  const value = meanings.indexOf("value");
  const columns: [ColumnKey, number][] = [
    // An "item" that numbers the lines stands before their codes.
    ["sku", meanings.lastIndexOf("sku")],
    ["description", meanings.indexOf("description")],
    ["quantity", meanings.indexOf("quantity")],
    ["unitPrice", meanings.includes("unitPrice") || value === lineTotal ? meanings.indexOf("unitPrice") : value],
    ["lineTotal", lineTotal],
    ["discount", meanings.indexOf("discount")],
    ["tax", meanings.indexOf("tax")],
  ];
  const named = new Map(columns.filter(([, index]) => index >= 0));
  const isComplete =
    named.has("description") && named.has("quantity") && (named.has("unitPrice") || named.has("lineTotal"));
  return isComplete ? named : null;
}

/** The last sum before taxes: quantity times price, less the discount. */
function findLineTotal(meanings: readonly Meaning[]): number {
  const tax = meanings.indexOf("tax");
  const beforeTax = meanings.lastIndexOf("lineTotal", tax < 0 ? undefined : tax);
  const [unitPrice, ...furtherPrices] = meanings.flatMap((meaning, index) => (meaning === "unitPrice" ? [index] : []));
  const candidates = [
    beforeTax,
    meanings.indexOf("lineTotal"),
    unitPrice === undefined ? -1 : meanings.lastIndexOf("price or total"),
    furtherPrices.at(-1) ?? -1,
    meanings.indexOf("value"),
  ];
  return candidates.find((index) => index >= 0) ?? -1;
}
