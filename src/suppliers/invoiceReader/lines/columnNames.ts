export type ColumnKey = "sku" | "description" | "quantity" | "unitPrice" | "lineTotal" | "discount" | "tax";

type Meaning = ColumnKey | "price or total" | "value" | "other";

const UNIT_PRICE = /precio|price|unitario|vr?\.?\s*unit|(?<![a-z])unit(?![a-z])/i;
const LINE_TOTAL = /total|importe|bruto|amount/i;

/** The meanings of headings. The first one that fits counts: "descuento detalle" is a discount, not a description. */
const MEANINGS: readonly [Meaning, (heading: string) => boolean][] = [
  ["description", (heading) => /descrip/i.test(heading)],
  ["discount", (heading) => /descuento|dcto|dto|discount/i.test(heading)],
  ["sku", (heading) => /^(?:c[oó]d(?:igo)?|code|sku|ref|referencia|item)(?![a-z])/i.test(heading)],
  ["quantity", (heading) => /(?<![a-z])(?:cant|cantidad|qty|quantity)(?![a-z])/i.test(heading)],
  ["price or total", (heading) => UNIT_PRICE.test(heading) && LINE_TOTAL.test(heading)],
  ["unitPrice", (heading) => UNIT_PRICE.test(heading)],
  ["tax", (heading) => /iva|impuesto|tax/i.test(heading)],
  ["lineTotal", (heading) => LINE_TOTAL.test(heading) || /neto/i.test(heading)],
  ["description", (heading) => /product|art[ií]culo|detalle|concepto/i.test(heading)],
  ["value", (heading) => /^(?:valor|vr|vlr)\.?$/i.test(heading)],
];

interface ColumnNames {
  /** The position of each column that was recognised. */
  columns: Partial<Record<Exclude<ColumnKey, "lineTotal">, number>>;
  /**
   * The positions of columns that may hold the line's total, since an invoice can print it before or after taxes or the
   * discount.
   */
  totals: number[];
}

/** Returns null when the headings don't name a product, its quantity and an amount. */
export function nameColumns(headings: readonly string[]): ColumnNames | null {
  const meanings = headings.map((heading) => MEANINGS.find(([, fits]) => fits(heading))?.[0] ?? "other");
  const listAll = (meaning: Meaning) => meanings.flatMap((other, index) => (other === meaning ? [index] : []));

  const [unitPrice, ...furtherPrices] = listAll("unitPrice");
  const named = [...listAll("lineTotal"), ...(unitPrice === undefined ? [] : listAll("price or total"))];
  const totals = [named, furtherPrices, listAll("value")].find((indexes) => indexes.length > 0) ?? [];
  const [value] = listAll("value").filter((index) => !totals.includes(index));

  const columns: ColumnNames["columns"] = {
    // When two columns look like the product's code, the first one ("item") only numbers the lines.
    sku: listAll("sku").at(-1),
    description: listAll("description")[0],
    quantity: listAll("quantity")[0],
    unitPrice: unitPrice ?? value,
    discount: listAll("discount")[0],
    tax: listAll("tax")[0],
  };
  const hasPrice = columns.unitPrice !== undefined || totals.length > 0;
  return columns.description !== undefined && columns.quantity !== undefined && hasPrice ? { columns, totals } : null;
}
