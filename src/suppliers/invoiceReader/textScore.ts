/**
 * Words that stand on invoices, with the points that each adds to the score. Some patterns accept a zero for the letter
 * "o", as in "t0tal".
 */
const SIGNS: [sign: RegExp, points: number][] = [
  [/\b(factura|invoice)\b/, 14],
  [/\b(nit|rut)\b/, 8],
  [/\b(fecha|date)\b/, 6],
  [/\b(descripci[óo]n|producto|detalle|concepto)\b/, 12],
  [/\b(cantidad|cant|qty)\b/, 10],
  [/\b(precio|unitario|valor bruto)\b/, 10],
  [/\bsub[- ]?[t7][o0]tal\b/, 8],
  [/\b(impuest[o0][s5]?|iva|tax)\b/, 8],
  [/\bt[o0]tal\b/, 10],
];

const AMOUNT = /\b(?:\d{1,3}(?:[., ]\d{3})+(?:[.,]\d{1,2})?|\d+[.,]\d{2})\b/g;
const CODE = /\b[a-z\d][a-z\d._/-]{3,}/;

/** Rates how much a recognised text looks like an invoice. A blank page gets 0. */
export function scoreOcrText(text: string): number {
  const rows = text
    .toLowerCase()
    .split("\n")
    .filter((row) => row.trim());
  const signs = SIGNS.filter(([sign]) => rows.some((row) => sign.test(row)));
  const amounts = rows.map((row) => row.match(AMOUNT)?.length ?? 0);
  const goods = rows.filter((row, index) => (amounts[index] ?? 0) >= 2 && CODE.test(row));
  return (
    Math.min(24, rows.length) +
    signs.reduce((sum, [, points]) => sum + points, 0) +
    Math.min(28, 2 * amounts.reduce((sum, count) => sum + count, 0)) +
    Math.min(40, 10 * goods.length)
  );
}
