/*
 * Tests the words of a receipt, the name of its file and the cutting of long texts. The payment
 * comes from the real `applyDebtPayment`, so the amounts also depend on how it splits and counts.
 */
import { expect, test } from "vitest";
import { applyDebtPayment } from "../records/debtPayments";
import { normalizeFinanceDebt } from "../records/normalizeFinanceDebt";
import { cutText, describeReceipt, getReceiptFilename } from "./receiptTexts";

test("a receipt says what the payment was for, and what is left", () => {
  const debt = { principal: 450_000, totalInstallments: 5, direction: "charge" };
  // The same debt is paid once with installments and once without, to compare their rows.
  const [fixed, free] = [true, false].map((installmentsEnabled) => {
    const record = applyDebtPayment(
      normalizeFinanceDebt({ ...debt, installmentsEnabled }, "s1"),
      { amount: 90_000 },
      "s1",
    );
    const [movement] = record.payments;
    if (!movement) throw new Error("Nothing was paid.");
    // The slash becomes one dash, and the space and "é" together become another.
    expect(getReceiptFilename({ kind: "payment", movement: { ...movement, id: "a/b é" } })).toBe(
      "pago-quorvi-a-b-.png",
    );
    return describeReceipt(record, { kind: "payment", movement });
  });
  expect(fixed?.title).toBe("Recibo de cobro Quorvi");
  expect(fixed?.detail.line).toBe("Pago aplicado a la cuota seleccionada");
  // Amounts contain a no-break space, replaced here so that the expected text can use plain ones.
  expect(fixed?.rows.map((row) => row.join(" ").replaceAll("\u00a0", " "))).toEqual([
    ...["Capital aplicado $ 90.000", "Interes aplicado $ 0", "Seguro aplicado $ 0", "Excedente aplicado $ 0"],
    ...["Cuotas 1 pagas · 4 restantes", "Saldo antes $ 450.000", "Saldo restante $ 360.000"],
  ]);
  // Without installments the "Cuotas" row is left out.
  expect(free?.rows).toHaveLength(6);
});

test.each([
  [40, 40],
  [45, 40],
])("of a name with %i letters %i are drawn", (length, drawn) => {
  // Of 45 letters, 39 stay and the ellipsis is the 40th.
  const text = cutText("x".repeat(length));
  expect([text.length, text.endsWith("x…")]).toEqual([drawn, length > drawn]);
});
