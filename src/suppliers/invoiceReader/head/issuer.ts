import { isTableHeaderRow } from "../lines/tableHeader";
import { joinPrint, measureLetter } from "../print";
import { collapseOcrText, type OcrRow } from "../textPage";
import { wholeWords } from "../wholeWords";
import { capturePatternValue, type RowReading } from "./fieldReading";

/** Finds the legal form in a company's name, however it is written: "S.A.S.", "SAS" and "S A S" are the same. */
const companySuffixPattern = wholeWords(
  String.raw`s\.?\s*a\.?\s*s|s\.?\s*a|ltda|limitada|e\.?\s*u|s\.?\s*en\s*c|inc|llc`,
);

/**
 * Finds a tax id behind its label. A check digit ends the number, so that digits behind it aren't read as a part of it.
 */
const taxIdLabelPattern =
  /(?:N\.?I\.?T(?:\.?\s+del\s+emisor)?|RUT|identificaci[oó]n(?:\s+tributaria)?)\s*[.:#-]?\s*(\d[\d.\s]{5,24}-\s?\d(?!\d)|\d[\d.\s-]{5,24}(?:-\d)?)/i;

/** Finds rows about the software that made the invoice. They name the tax id of the software's maker. */
const technologyProviderPattern = wholeWords(
  String.raw`software|(?:proveedor|operador)\s+tecnol[oó]gico|generad[oa]\s+por|autorizaci[oó]n|resoluci[oó]n|pst`,
);

const supplierNameExclusionPattern = new RegExp(
  [
    wholeWords(
      String.raw`factura|invoice|cliente|se[ñn]ores|adquirente|comprador|fecha|pedido|orden\s+de\s+compra` +
        String.raw`|forma\s+de\s+pago|responsables?\s+de\s+iva|calle|carrera|direcci[oó]n|tel[eé]fono|correo` +
        "|e-?mail|cufe|autorizaci[oó]n",
    ).source,
    String.raw`(?<![\p{L}\p{N}_])www\.`,
  ].join("|"),
  "iu",
);

const BUYER_WORDS = wholeWords("se[ñn]ores|cliente|adquirente|comprador");

/** Counts the rows above the buyer and the table of products on the first page. The issuer's own data stand there. */
function countIssuerRows(page: readonly OcrRow[]): number {
  const end = page.findIndex((row) => BUYER_WORDS.test(row.text) || isTableHeaderRow(row));
  return end < 0 ? page.length : end;
}

function listFirstPage(rows: readonly OcrRow[]): OcrRow[] {
  return rows.filter((row) => row.page === rows[0]?.page);
}

export function findIssuerTaxId(rows: readonly OcrRow[]): RowReading<string> {
  const page = listFirstPage(rows);
  const issuerRows = countIssuerRows(page);
  const readings = page.flatMap((row, index) => {
    const value = technologyProviderPattern.test(row.text) ? "" : readTaxId(row.text);
    if (!value) return [];
    const isNearCompany = page
      .slice(Math.max(0, index - 2), index + 3)
      .some(({ text }) => companySuffixPattern.test(text));
    const score = (index < issuerRows ? 100 : 0) + (isNearCompany ? 30 : 0) + Math.max(0, 24 - index);
    return [{ value, row, score }];
  });
  return pickBest(readings);
}

function readTaxId(text: string): string {
  const number = capturePatternValue(text, taxIdLabelPattern, 80).replace(/\s/g, "");
  return /^\d[\d.-]{5,24}(?:-\d)?$/.test(number) ? number : "";
}

const NAME_LABEL = String.raw`(?:emisor|proveedor|raz[oó]n\s+social)`;
const LABELLED_NAME = new RegExp(String.raw`${NAME_LABEL}\s*[:#-]?\s*(.{3,180})`, "i");

/** Finds the issuer's name. It usually stands close to the tax id and contains the company's legal form. */
export function findIssuerName(rows: readonly OcrRow[], taxIdRow: OcrRow | null): RowReading<string> {
  const page = listFirstPage(rows);
  const taxIdAt = taxIdRow ? page.indexOf(taxIdRow) : -1;
  const zone = page.slice(0, Math.max(1, countIssuerRows(page)));
  const readings = zone.flatMap((row, index) => {
    const nearness = taxIdAt < 0 ? 0 : ([30, 26, 14][Math.abs(taxIdAt - index)] ?? 0);
    const candidates = [
      { text: capturePatternValue(row.text, LABELLED_NAME), base: 70 },
      ...listNames(row).map((text) => ({ text, base: 10 })),
    ];
    return candidates.flatMap(({ text, base }) => {
      const value = cleanIssuerName(text);
      if (!isPlausibleSupplierName(value)) return [];
      const suffix = companySuffixPattern.test(value) ? 35 : 0;
      return [{ value, row, score: base + suffix + nearness + Math.max(0, 12 - index) }];
    });
  });
  return pickBest(readings);
}

/** The gap between two columns, in widths of a letter. */
const COLUMN_GAP = 3;

/**
 * Lists the texts of a row that can be a name. With a company's legal form in it, the whole row is one. Otherwise each
 * column is, because a person's name has no such end.
 */
function listNames(row: OcrRow): string[] {
  if (companySuffixPattern.test(row.text)) return [row.text];
  const cells = joinPrint(row.items, COLUMN_GAP * measureLetter(row.items));
  return cells.map(({ items }) => items.map(({ text }) => text).join(" "));
}

const LEADING_LABEL = new RegExp(String.raw`^${NAME_LABEL}\s*[:#-]?\s*`, "i");
const TAX_ID_WORDS = wholeWords(String.raw`nit|rut|identificaci[oó]n\s+tributaria`);
const COMPANY_NAME = new RegExp(String.raw`\p{L}[\p{L}\d&.' -]{0,100}?${companySuffixPattern.source}`, "iu");

/** Removes labels from the name, and whatever follows the company's legal form. */
export function cleanIssuerName(text: unknown): string {
  const [name = ""] = collapseOcrText(text, 240).replace(LEADING_LABEL, "").split(TAX_ID_WORDS);
  const [company = name] = name.match(COMPANY_NAME) ?? [];
  return company.replace(/^[|:;,.\s-]+|[|:;,\s-]+$/g, "");
}

export function isPlausibleSupplierName(text: unknown): boolean {
  const name = cleanIssuerName(text);
  if (name.length < 3 || name.length > 160 || /^\d/.test(name)) return false;
  if (supplierNameExclusionPattern.test(name)) return false;
  return (name.match(/[a-záéíóúñ]/gi) ?? []).length >= 3 && name.split(" ").length <= 14;
}

function pickBest(readings: readonly { value: string; row: OcrRow; score: number }[]): RowReading<string> {
  const [best] = readings.toSorted((one, other) => other.score - one.score || one.row.y - other.row.y);
  return best ? { value: best.value, row: best.row } : { value: "", row: null };
}
