/*
 * Takes debts through export, parsing and import, and checks that their content survives while
 * their identity is renewed. The remaining tests feed the parser files that it must refuse, or
 * must tidy up without failing.
 */
import { expect, test } from "vitest";
import { applyDebtPayment } from "../records/debtPayments";
import { normalizeFinanceDebt } from "../records/normalizeFinanceDebt";
import {
  buildDebtTransferFile,
  buildDebtTransferFilename,
  importDebtTransferItem,
  parseDebtTransferFile,
} from "./debtTransferFile";

const rent = normalizeFinanceDebt({ id: "rent", name: "Arriendo", principal: 500_000, totalInstallments: 5 }, "s1");
/**
 * Paying 100,000 of the 500,000 first means that payments and balance have something to lose on
 * the way.
 */
const paid = applyDebtPayment(rent, { amount: 100_000 }, "s1");

test("a debt arrives in another store as it was, whichever side it is on there", () => {
  const file = buildDebtTransferFile([paid], "debts");
  expect(file.items[0]).toMatchObject({ sourceId: "rent", name: "Arriendo" });
  expect(file.items[0]).not.toHaveProperty("id");
  const [item] = parseDebtTransferFile(JSON.stringify(file, null, 2)).items;
  if (!item) throw new Error("The file holds no debt.");
  // The same item is imported twice, because each import must create a debt with an id of its own.
  const imported = [1, 2].map(() => importDebtTransferItem(item, { storeId: "s2", direction: "charge" }));
  expect(imported[0]?.id).not.toBe(imported[1]?.id);
  const { installmentSchedule, payments, currentBalance } = paid;
  const expected = { storeId: "s2", direction: "charge", installmentSchedule, payments, currentBalance };
  expect(imported[0]).toMatchObject({ ...expected, cloudUpdatedAt: "" });
});

test("a file is named by its side and the minute", () => {
  // "20" and ten more digits make twelve: year, month, day, hour and minute.
  expect(buildDebtTransferFilename("charges")).toMatch(/^quorvi-cobros-20\d{10}\.quorvicreditos$/);
});

const format = "quorvi_finance_debts_transfer";
// The first two aren't JSON; the others parse but lack the right format or a list of items.
test.each([
  "",
  "no JSON",
  "null",
  "[]",
  '{"items":[]}',
  JSON.stringify({ format }),
  JSON.stringify({ format, items: {} }),
])("%j is refused", (text) => expect(() => parseDebtTransferFile(text)).toThrow());

test("what somebody else's program has written into a file breaks nothing", () => {
  const debt = {
    title: "Banco".padEnd(5_000, "o"),
    payments: [null, 7, { amount: "x" }],
    installmentSchedule: [null],
    principal: "1e999",
  };
  // Neither the unknown version nor the missing section is a reason to refuse the file. Of three
  // items only the object remains, and of its three payments only the one that is an object, with
  // "x" counted as 0.
  const { items, section } = parseDebtTransferFile(JSON.stringify({ format, version: 9, items: [null, "x", debt] }));
  expect([section, items]).toMatchObject(["debts", [{ name: "Banco".padEnd(120, "o"), payments: [{ amount: 0 }] }]]);
});
