/*
 * Writes the style sheet of a printed receipt for one paper. Page, body and content widths come
 * from the paper in millimetres, and the margin serves both as page margin and, on screen, as body
 * padding. Type sizes are relative to one base size per paper, so the whole receipt scales with
 * it.
 */
import type { ReceiptPaper } from "./printSettings";

/**
 * Keyed by the paper's `value`. Headings and small print are multiples of these: a store name at
 * 1.35em is 13.5pt on 80mm paper and 14.85pt on A4.
 */
const BASE_SIZES_PT = { "58mm": 9.5, "80mm": 10, a4: 11, letter: 11 };

/** What is to be read is black or nearly so: thermal printers know no greys and scatter dots instead. */
export function getReceiptStyles(paper: ReceiptPaper, heightMm: number, marginMm: number): string {
  // The order of the rules matters. The print rule has to follow `body` to override its side
  // padding. `.meta b` is as specific as `.row > b` and wins only by coming later: long customer
  // names may wrap there, while amounts elsewhere stay on one line.
  return `
@page { size: ${paper.widthMm}mm ${heightMm}mm; margin: ${marginMm}mm; }
* { box-sizing: border-box; margin: 0; }
body {
  width: ${paper.widthMm}mm;
  margin: 0 auto;
  padding: ${marginMm}mm;
  background: #fff;
  color: #000;
  font: ${BASE_SIZES_PT[paper.value]}pt Arial, Helvetica, sans-serif;
  overflow-wrap: anywhere;
}
/* The page's margin stands beside the text already. Wider than that, browsers would shrink the whole receipt. */
@media print { body { width: auto; padding-inline: 0; } }
main { max-width: ${paper.contentWidthMm}mm; margin: 0 auto; }
section { break-inside: avoid; }
section + section { margin-top: 7mm; border-top: 1px dashed #777; padding-top: 6mm; }

h1 { margin-bottom: 3mm; font-size: 1.05em; text-align: center; }
header { display: flex; align-items: center; justify-content: center; gap: 3mm; border-bottom: 1px solid #000; padding-bottom: 3mm; }
img { flex: none; width: 13mm; height: 13mm; border-radius: 2mm; object-fit: contain; }
h2 { font-size: 1.35em; line-height: 1.1; text-wrap: balance; }
address { margin-top: 1mm; font-size: 0.85em; font-style: normal; }

.row { display: flex; justify-content: space-between; gap: 3mm; }
.row > b { flex: none; white-space: nowrap; }

.meta { border-bottom: 1px dashed #777; padding: 3mm 0; }
.meta .row { padding: 1mm 0; }
.meta span { color: #222; }
.meta b { flex: initial; max-width: 67%; text-align: right; white-space: normal; text-wrap: balance; }

.items { padding: 2mm 0; }
article { break-inside: avoid; border-bottom: 1px dotted #bbb; padding: 1.5mm 0; }
p { margin-top: 0.8mm; color: #222; font-size: 0.82em; }

.notes { border-bottom: 1px dashed #777; padding: 2mm 0; }
.notes p { margin: 0.5mm 0; color: #000; font-size: 1.1em; font-weight: bold; }

.totals { padding-top: 2mm; }
.totals .row { padding: 1.2mm 0; }
.total { margin-top: 2mm; border-top: 1.5px solid #000; padding-top: 2mm; font-size: 1.2em; font-weight: bold; }

footer { margin-top: 4mm; border-top: 1px dashed #777; padding-top: 3mm; text-align: center; white-space: pre-wrap; }
`;
}
