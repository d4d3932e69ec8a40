/*
 * Tests the import of debts from a file: the review of its text, the saving after confirmation,
 * and the sentences for files that are refused. Test files are built with the real
 * `buildDebtTransferFile`, and `write` swaps out parts of one to make it unusual. Results are read
 * from the panel's records and windows, and from the messages collected in `told`.
 */
import { beforeEach, expect, test } from "vitest";
import { deleteDebtPayment } from "../operations/deleteDebtPayment";
import { applyDebtPayment } from "../records/debtPayments";
import { normalizeFinanceDebt } from "../records/normalizeFinanceDebt";
import { buildDebtTransferFile } from "../sync/debtTransferFile";
import { openTestDebts } from "../testing/openTestDebts";
import { reviewDebtTransferFile, reviewDebtTransferFileText, saveImportedDebts } from "./importDebts";

beforeEach(() => localStorage.clear());

/**
 * Made for store "s2", so that the import has to move them to the panel's own store, "s1".
 */
const debts = ["Arriendo", "Banco"].map((name) => normalizeFinanceDebt({ id: name, name, principal: 500 }, "s2"));
/**
 * The changes are spread last, so they replace the file's own fields or add new ones.
 */
const write = (changes: object) => JSON.stringify({ ...buildDebtTransferFile(debts, "debts"), ...changes });

// One mention of charges, by the file or by the open section, is enough to make the debts charges.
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
  // Still only Rosa: the review by itself must not save.
  expect(panel.records).toHaveLength(1);
  if (review) saveImportedDebts(panel, review);
  expect(panel.records.map(({ name }) => name)).toEqual(["Arriendo", "Banco", "Rosa"]);
  expect(panel.records[0]).toMatchObject({ direction, storeId: "s1" });
  expect(told.map(({ msg }) => msg)).toEqual([`2 ${direction === "charge" ? "cobros" : "creditos"} guardados.`]);
  expect(panel.windows.importReview).toBeNull();
});

// The copy holds the same payment as the original, but the finance entry belongs to the original
// alone. Deleting the copy's payment must leave the entry, and deleting the original's must remove
// it.
test("a debt that was copied by its file into the same store keeps its books when the copy loses a payment", async () => {
  const { panel, finances } = openTestDebts([{ id: "loan", name: "Banco", principal: 500, affectsFinance: true }]);
  panel.book.commit(panel.records.map((record) => applyDebtPayment(record, { amount: 100, source: "profit" }, "s1")));
  const [payment] = panel.records[0]?.payments ?? [];
  finances.set("f1", { id: "f1", debtId: "loan", debtPaymentId: payment?.id, amount: 100 });
  reviewDebtTransferFileText(panel, JSON.stringify(buildDebtTransferFile(panel.records, "debts")));
  if (panel.windows.importReview) saveImportedDebts(panel, panel.windows.importReview);
  // Imported debts are put in front, so the copy comes first.
  const [copy, original] = panel.records;
  if (copy?.payments[0]) await deleteDebtPayment(panel, copy, copy.payments[0]);
  expect([panel.records[0]?.payments.length, finances.size]).toEqual([0, 1]);
  if (original && payment) await deleteDebtPayment(panel, original, payment);
  expect(finances.size).toBe(0);
});

/**
 * Stands above the table because `test.each` reads its rows while the module loads.
 */
const TOO_LARGE = "El archivo es demasiado grande para este dispositivo.";
const FOREIGN = "Este archivo no es compatible con creditos/cobros de Quorvi.";

// The endless debts take about 300,000 characters, far below the limit of 5,242,880, so their
// refusal comes from the parser. The endless text has over 6,000,000 and is stopped by its length
// before any parsing.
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
  // The same content goes in once as text and once as a file, so the same message is expected
  // twice.
  expect(told.map(({ msg, type }) => [msg, type])).toEqual([message, message].map((each) => [each, "error"]));
  expect(panel.windows.importReview).toBeNull();
});
