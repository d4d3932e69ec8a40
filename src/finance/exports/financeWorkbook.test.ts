// @vitest-environment jsdom
import { expect, test } from "vitest";
import { workAtOnce } from "../../core/runtime/slices";
import { readStoredZip } from "../../core/runtime/testing/readStoredZip";
import { buildFinanceWorkbook, type FinanceSheet } from "./financeWorkbook";

/** Parses every part of the file strictly, and fails if one isn't well-formed. */
async function openWorkbook(sheets: FinanceSheet[]) {
  const files = await readStoredZip(workAtOnce(buildFinanceWorkbook(sheets)));
  const parts = files.map(({ name, text, isIntact }) => {
    const part = new DOMParser().parseFromString(text, "application/xml");
    // `DOMParser` doesn't throw on malformed XML but returns a document with a `parsererror`
    // element, so its absence is the proof. The name stands on both sides to show which part
    // failed.
    expect([name, isIntact, part.querySelector("parsererror")]).toEqual([name, true, null]);
    return [name, part] as const;
  });
  return new Map(parts);
}

async function readSheet(rows: FinanceSheet["rows"]) {
  const sheet = (await openWorkbook([{ name: "Ventas", rows }])).get("xl/worksheets/sheet1.xml");
  // A cell without a `t` attribute is numeric by default, hence the "n". The contents are compared
  // as text, which would reveal a rounded number.
  const cells = [...(sheet?.querySelectorAll("c") ?? [])].map((cell) => [
    ...[cell.getAttribute("r"), cell.getAttribute("t") ?? "n", cell.textContent],
  ]);
  return { cells, range: sheet?.querySelector("autoFilter")?.getAttribute("ref") };
}

test("columns come as rows first name them; what a row lacks is an empty text, and numbers stay exact", async () => {
  const rows = [{ Valor: 1234.5678901 }, { Valor: 1e21, Nota: 'Té & <café> "frío"\u000b\uffff' }, { Nota: true }];
  expect(await readSheet(rows)).toEqual({
    range: "A1:B4",
    cells: [
      ["A1", "inlineStr", "Valor"],
      ["B1", "inlineStr", "Nota"],
      ["A2", "n", "1234.5678901"],
      ["B2", "inlineStr", ""],
      ["A3", "n", "1e+21"],
      ["B3", "inlineStr", 'Té & <café> "frío"'],
      ["A4", "inlineStr", ""],
      ["B4", "inlineStr", "true"],
    ],
  });
});

test("an empty sheet has one column; the 27th is AA and the 703rd AAA", async () => {
  expect(await readSheet([])).toEqual({ range: "A1:A1", cells: [["A1", "inlineStr", "Estado"]] });
  // There are 26 names of one letter and 26 × 26 = 676 of two, 702 together, so the next column is
  // the first with three.
  const wide = Object.fromEntries(Array.from({ length: 703 }, (_, index) => [`c${index}`, index]));
  const { cells, range } = await readSheet([wide]);
  expect([cells[26]?.[0], range]).toEqual(["AA1", "A1:AAA2"]);
});

test("sheets have names that every program takes, each once", async () => {
  const long = "Movimientos de saldos financieros del año";
  // Case doesn't tell names apart, so "ventas" gets a suffix. Slash and colon become underscores,
  // and names with nothing usable fall back to "Hoja". The long one is cut to 31 characters, and
  // its repetition to 26 before `_2` is added.
  const names = ["Ventas", "ventas", "a/b:c", "''", "", long, long];
  const parts = await openWorkbook(names.map((name) => ({ name, rows: [] })));
  const written = [...(parts.get("xl/workbook.xml")?.querySelectorAll("sheet") ?? [])];
  expect(written.map((sheet) => sheet.getAttribute("name"))).toEqual([
    ...["Ventas", "ventas_2", "a_b_c", "Hoja", "Hoja_2"],
    ...["Movimientos de saldos financier", "Movimientos de saldos fina_2"],
  ]);
});

test("what no spreadsheet can hold is refused", () => {
  expect(() => workAtOnce(buildFinanceWorkbook([]))).toThrow("finance-workbook-empty");
  // That number is the most rows a sheet can have, and the header needs one of them, so this is
  // one too many. `fill` repeats a single object, which keeps the list cheap.
  const tooLong = { name: "Ventas", rows: Array(1_048_576).fill({}) };
  expect(() => workAtOnce(buildFinanceWorkbook([tooLong]))).toThrow("finance-workbook-sheet-limit");
});
