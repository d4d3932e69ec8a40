/*
 * Builds an .xlsx file as a zip of XML parts: a worksheet for each table, the workbook that lists
 * them, the styles, the relationships and the content types. Sheet names are settled first, and a
 * sheet's position then ties the parts together: the first table is written to sheet1.xml, is
 * listed in the workbook with rId1 and is found through rId1 in the relationships. A change to
 * that numbering has to be made in all of these parts, or the sheet can't be found. The work is a
 * generator, so the caller must run it to its end to get the Blob.
 */
import type { SlicedWork } from "../../core/runtime/slices";
import { buildStoredZip, type ZipEntry } from "../../core/runtime/storedZip";
import { escapeXml, type SheetRow, writeWorksheet } from "./worksheet";

export interface FinanceSheet {
  name: string;
  rows: readonly SheetRow[];
}

const WORKBOOK_TYPE = "application/vnd.openxmlformats-officedocument.spreadsheetml.sheet";
const DECLARATION = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>';
const SPREADSHEET = "http://schemas.openxmlformats.org/spreadsheetml/2006/main";
/**
 * Serves twice: as the namespace of r:id in the workbook, and as the start of each relationship's
 * type.
 */
const RELATIONSHIP_TYPES = "http://schemas.openxmlformats.org/officeDocument/2006/relationships";
const RELATIONSHIPS = "http://schemas.openxmlformats.org/package/2006/relationships";
const CONTENT_TYPES = "http://schemas.openxmlformats.org/package/2006/content-types";

/** Writes a spreadsheet file (.xlsx) with one sheet for each table. Numbers keep their full precision. */
export function* buildFinanceWorkbook(sheets: readonly FinanceSheet[]): SlicedWork<Blob> {
  // The format needs at least one sheet. In a generator this error comes when the work is first
  // run, not when the function is called.
  if (!sheets.length) throw new Error("finance-workbook-empty");
  const names = nameSheets(sheets.map(({ name }) => name));
  const parts: ZipEntry[] = [
    ...sheets.map(({ rows }, index) => ({ name: `xl/worksheets/sheet${index + 1}.xml`, data: writeSheetPart(rows) })),
    { name: "xl/workbook.xml", data: DECLARATION + buildWorkbookPart(names) },
    { name: "_rels/.rels", data: buildRelationships([["rId1", "officeDocument", "xl/workbook.xml"]]) },
    {
      name: "xl/_rels/workbook.xml.rels",
      data: buildRelationships([
        ...names.map((_, index) => [`rId${index + 1}`, "worksheet", `worksheets/sheet${index + 1}.xml`] as const),
        ["styles", "styles", "styles.xml"],
      ]),
    },
    { name: "xl/styles.xml", data: DECLARATION + STYLES },
    { name: "[Content_Types].xml", data: DECLARATION + buildContentTypes(sheets.length) },
  ];
  return yield* buildStoredZip(parts, WORKBOOK_TYPE);
}

/**
 * A generator as well: a sheet's text is made piece by piece while it is read, and can be read
 * only once.
 */
function* writeSheetPart(rows: FinanceSheet["rows"]): Generator<string> {
  yield `${DECLARATION}<worksheet xmlns="${SPREADSHEET}">`;
  yield* writeWorksheet(rows);
  yield "</worksheet>";
}

const NO_NAME = "Hoja";
const LONGEST_NAME = 31;
/**
 * Leaves room within the 31 characters for an underscore and a number of up to four digits.
 */
const LONGEST_NUMBERED_NAME = 26;

/** Spreadsheet programs refuse some characters in a sheet's name, and names that differ only in letter case. */
function nameSheets(given: readonly string[]): string[] {
  const taken = new Set<string>();
  return given.map((text) => {
    const base = toSheetName(text);
    let name = base;
    // Compares in lower case but keeps the given case: "Ventas", "ventas" and "Ventas" become
    // "Ventas", "ventas_2" and "Ventas_3".
    for (let number = 2; taken.has(name.toLowerCase()); number++) {
      name = `${base.slice(0, LONGEST_NUMBERED_NAME)}_${number}`;
    }
    taken.add(name.toLowerCase());
    return name;
  });
}

function toSheetName(text: string): string {
  // Refused characters become underscores, and apostrophes at either end are dropped:
  // "'Ventas/Marzo'" gives "Ventas_Marzo". A text of nothing but apostrophes ends up empty here,
  // which is why the fallback is applied again below.
  const name = (text || NO_NAME).replace(/[[\]:*?/\\]/g, "_").replace(/^'+|'+$/g, "");
  return name.slice(0, LONGEST_NAME) || NO_NAME;
}

function buildWorkbookPart(names: readonly string[]): string {
  const sheets = names.map(
    (name, index) => `<sheet name="${escapeXml(name)}" sheetId="${index + 1}" r:id="rId${index + 1}"/>`,
  );
  return `<workbook xmlns="${SPREADSHEET}" xmlns:r="${RELATIONSHIP_TYPES}"><sheets>${sheets.join("")}</sheets></workbook>`;
}

function buildRelationships(targets: readonly (readonly [id: string, type: string, target: string])[]): string {
  // Targets are relative to the folder of the part they belong to: "worksheets/sheet1.xml" for the
  // workbook, but "xl/workbook.xml" from the root.
  const relationships = targets.map(
    ([id, type, target]) => `<Relationship Id="${id}" Type="${RELATIONSHIP_TYPES}/${type}" Target="${target}"/>`,
  );
  return `${DECLARATION}<Relationships xmlns="${RELATIONSHIPS}">${relationships.join("")}</Relationships>`;
}

/** Cells refer to a style by its position: 0 for texts, 1 for headings, 2 for numbers. */
const STYLES = [
  `<styleSheet xmlns="${SPREADSHEET}">`,
  '<fonts count="2"><font><sz val="11"/><name val="Calibri"/></font>',
  '<font><b/><sz val="11"/><color rgb="FFFFFFFF"/><name val="Calibri"/></font></fonts>',
  '<fills count="3"><fill><patternFill patternType="none"/></fill><fill><patternFill patternType="gray125"/></fill>',
  '<fill><patternFill patternType="solid"><fgColor rgb="FF173D36"/><bgColor indexed="64"/></patternFill></fill></fills>',
  '<borders count="1"><border/></borders>',
  '<cellStyleXfs count="1"><xf numFmtId="0" fontId="0" fillId="0" borderId="0"/></cellStyleXfs>',
  '<cellXfs count="3"><xf numFmtId="0" fontId="0" fillId="0" borderId="0" xfId="0"/>',
  '<xf numFmtId="0" fontId="1" fillId="2" borderId="0" xfId="0" applyAlignment="1"><alignment wrapText="1"/></xf>',
  '<xf numFmtId="4" fontId="0" fillId="0" borderId="0" xfId="0" applyNumberFormat="1"/></cellXfs>',
  '<cellStyles count="1"><cellStyle name="Normal" xfId="0" builtinId="0"/></cellStyles></styleSheet>',
].join("");

function buildContentTypes(sheetCount: number): string {
  const kind = (part: string) => `application/vnd.openxmlformats-officedocument.spreadsheetml.${part}+xml`;
  const sheets = Array.from({ length: sheetCount }, (_, index) => `worksheets/sheet${index + 1}`);
  // Without its override a part would count as plain application/xml, the default for its
  // extension.
  const overrides = [
    ["workbook", kind("sheet.main")],
    ["styles", kind("styles")],
    ...sheets.map((name) => [name, kind("worksheet")]),
  ].map(([name, type]) => `<Override PartName="/xl/${name}.xml" ContentType="${type}"/>`);
  return [
    `<Types xmlns="${CONTENT_TYPES}">`,
    '<Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/>',
    '<Default Extension="xml" ContentType="application/xml"/>',
    ...overrides,
    "</Types>",
  ].join("");
}
