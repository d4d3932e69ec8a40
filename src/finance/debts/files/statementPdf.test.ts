import { expect, test } from "vitest";
import { applyDebtPayment } from "../records/debtPayments";
import { getUpcomingInstallments } from "../records/debtSchedules";
import { normalizeFinanceDebt } from "../records/normalizeFinanceDebt";
import { getStatementFilename } from "./saveDebtStatementPdf";
import { buildDebtStatementPdf } from "./statementPdf";

async function print(given: object) {
  const debt = normalizeFinanceDebt({ nextDueDate: "2026-03-05T17:00:00.000Z", ...given }, "s1");
  const installments = getUpcomingInstallments(debt);
  const file = buildDebtStatementPdf({ ...debt, debt, installments, generatedAt: "5/3/2026, 2:30\u00a0p.\u00a0m." });
  const bytes = Buffer.from(await file.arrayBuffer());
  const content = bytes.toString("latin1");
  return { bytes, content, texts: [...content.matchAll(/\((.*)\) Tj ET$/gm)].map(([, text]) => text) };
}

const loan = { name: "Préstamo (Ñuñoa) 😀 C:\\x", mode: "credit", principal: 6_000_000, totalInstallments: 60 };

test("readers find each object of a long statement at its byte, and every page in order", async () => {
  const { bytes, content, texts } = await print(loan);
  expect(bytes.every((byte) => byte === 10 || (byte >= 32 && byte < 127))).toBe(true);
  const table = Number(content.match(/startxref\n(\d+)\n%%EOF$/)?.[1]);
  expect(content.slice(table, table + 5)).toBe("xref\n");
  const places = [...content.slice(table).matchAll(/^(\d{10}) 00000 n $/gm)].map(([, place]) => Number(place));
  for (const [position, place] of places.entries()) {
    const start = `${position + 1} 0 obj\n`;
    expect(content.slice(place, place + start.length)).toBe(start);
  }
  const streams = [...content.matchAll(/\/Length (\d+) >>\nstream\n([\s\S]*?)\nendstream/g)];
  for (const [, length, stream = ""] of streams) expect(stream.length).toBe(Number(length));
  expect(streams.length).toBeGreaterThan(3);
  expect(content).toContain(`/Kids [${streams.map((_, page) => `${4 + 2 * page} 0 R`).join(" ")}]`);
  expect(texts).toContain("Prestamo \\(Nunoa\\) C:\\\\x");
  expect(texts.filter((text) => /^Cuota \d/.test(`${text}`))).toHaveLength(60);
});

test("what was paid and added is told in the order of its days, with what each payment was for", async () => {
  const raised = {
    name: "Rosa",
    direction: "charge",
    principal: 450_000,
    currentBalance: 450_000,
    totalInstallments: 5,
    balanceAdjustments: [
      { id: "a", amount: 50_000, note: "Más mercancía para la vitrina nueva", balanceBefore: 400_000 },
      { id: "b", amount: 7_000, appliedAt: "2030-01-02T15:04:00", balanceBefore: 1_000, balanceAfter: 8_000 },
    ],
  };
  const paid = applyDebtPayment(normalizeFinanceDebt(raised, "s1"), { amount: 90_000 }, "s1");
  const { texts } = await print(paid);
  expect(texts).toEqual(expect.arrayContaining(["EXTRACTO DE COBRO", "5/3/2026, 2:30 p. m.", "Movimientos", "3"]));
  const start = texts.indexOf("Aumento");
  expect(texts.slice(start, start + 6)).toEqual([
    ...["Aumento", "Sin fecha", "Mas mercancia para la vit...", "+$ 50.000", "$ 0"],
    "Saldo anterior $ 400.000 | Saldo posterior $ 0",
  ]);
  expect(texts[start + 6]).toBe("Pago recibido");
  expect(texts[start + 11]).toBe("Capital $ 90.000 | Interes y seguro $ 0 | Saldo anterior $ 450.000");
  expect(texts.slice(start + 12, start + 14)).toEqual(["Aumento", "02/01/2030 15:04"]);
});

test("of an installment that is partly paid, the plan asks for the rest", async () => {
  const debt = normalizeFinanceDebt({ ...loan, annualRate: 2 }, "s1");
  const { texts } = await print(applyDebtPayment(debt, { amount: 130_000, kind: "partial" }, "s1"));
  const row = texts.indexOf("Cuota 1");
  expect(getUpcomingInstallments(debt)[0]).toMatchObject({ amount: 172_608, interest: 120_000 });
  expect(texts.slice(row + 2, row + 5)).toEqual(["$ 42.608", "$ 42.608", "$ 0"]);
});

test("a debt without installments and movements says so", async () => {
  const { texts } = await print({ principal: 5, installmentsEnabled: false });
  const said = ["Libre", "Sin cuotas", "Todavia no hay pagos ni aumentos registrados."];
  expect(texts).toEqual(expect.arrayContaining([...said, "Este registro no tiene cuotas fijas."]));
});

test.each([
  ["debt", "Préstamo / Banco (2024)", "Credito-Prestamo-Banco-2024.pdf"],
  ["charge", "¿😀?", "Cobro-credito-quorvi.pdf"],
] as const)("the statement of a %s called %s is %s", (direction, name, filename) => {
  expect(getStatementFilename({ direction, name })).toBe(filename);
});
