import { beforeEach, expect, test } from "vitest";
import { normalizeFinanceDebt } from "../records/normalizeFinanceDebt";
import { buildDebtTransferFile } from "../sync/debtTransferFile";
import { openTestDebts } from "../testing/openTestDebts";
import { reviewDebtTransferFile, reviewDebtTransferFileText, saveImportedDebts } from "./importDebts";

beforeEach(() => localStorage.clear());

const debts = ["Arriendo", "Banco"].map((name) => normalizeFinanceDebt({ id: name, name, principal: 500 }, "s2"));
const write = (changes: object) => JSON.stringify({ ...buildDebtTransferFile(debts, "debts"), ...changes });

test.each([
  ["debts", "debts", "debt"],
  ["debts", "charges", "charge"],
  ["charges", "debts", "charge"],
] as const)("a file of %s, opened among %s, is offered as %s", (fileSection, section, direction) => {
  const { panel, told } = openTestDebts([{ id: "own", name: "Rosa", principal: 1 }]);
  panel.section = section;
  reviewDebtTransferFileText(panel, write({ section: fileSection }), " mis deudas ");
  const review = panel.windows.importReview;
  expect(review).toMatchObject({ filename: "mis deudas", direction });
  expect(panel.records).toHaveLength(1);
  if (review) saveImportedDebts(panel, review);
  expect(panel.records.map(({ name }) => name)).toEqual(["Arriendo", "Banco", "Rosa"]);
  expect(panel.records[0]).toMatchObject({ direction, storeId: "s1" });
  expect(told.map(({ msg }) => msg)).toEqual([`2 ${direction === "charge" ? "cobros" : "creditos"} guardados.`]);
  expect(panel.windows.importReview).toBeNull();
});

const TOO_LARGE = "El archivo es demasiado grande para este dispositivo.";
const FOREIGN = "Este archivo no es compatible con creditos/cobros de Quorvi.";

test.each([
  ["of another kind", '{"items":[]}', FOREIGN],
  ["nested without end", "[".repeat(200_000), FOREIGN],
  ["without debts", write({ items: [null] }), "El archivo no tiene creditos o cobros para importar."],
  ["with endless debts", write({ items: Array(100_000).fill({}) }), TOO_LARGE],
  ["with endless text", write({ note: "x".repeat(6_000_000) }), TOO_LARGE],
])("a file %s is refused in a sentence", async (_, text, message) => {
  const { panel, told } = openTestDebts();
  reviewDebtTransferFileText(panel, text);
  await reviewDebtTransferFile(panel, new File([text], "deudas.quorvicreditos"));
  expect(told.map(({ msg, type }) => [msg, type])).toEqual([message, message].map((each) => [each, "error"]));
  expect(panel.windows.importReview).toBeNull();
});
