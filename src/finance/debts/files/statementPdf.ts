import { formatMoney } from "../../../core/rules/money";
import { subtractAmount } from "../../../core/rules/recordAmounts";
import { toValidDate } from "../../../core/rules/text";
import { getDebtCurrentBalance, getDebtInitialBalance, sumAmounts } from "../records/debtAmounts";
import { debtRateTypes } from "../records/debtOptions";
import type { DebtInstallment, FinanceDebtRecord } from "../records/debtRecord";
import { getPaidInterestTotal, getScheduledInterestTotal } from "../records/interestSummary";
import { getInstallmentRest, getSplitTotal } from "../records/loanSchedule";
import { getPaymentCapital, getPaymentInsurance, getPaymentInterest } from "../records/paymentSplit";
import { buildPdfFile } from "./pdfFile";
import { createPdfPen, LEFT, type PdfPen, WIDTH } from "./pdfPen";
import { toPdfSafeText, truncatePdfText } from "./pdfText";
import { buildStatementMovements, type DebtMovements, type StatementMovement } from "./statementMovements";

interface DebtStatement extends DebtMovements {
  debt: FinanceDebtRecord;
  /** The installments that are still to be paid. */
  installments: readonly DebtInstallment[];
  /** The time of the statement as it is printed. */
  generatedAt: string;
}

/** Lists all that happened to a debt, for the other party. */
export function buildDebtStatementPdf(statement: DebtStatement): Blob {
  const pen = createPdfPen();
  const movements = buildStatementMovements(statement);
  drawHeader(pen, statement.debt);
  drawFigures(pen, statement, movements.length);
  drawMovements(pen, movements);
  drawPlan(pen, statement.installments);
  pen.makeRoom(34);
  pen.moveDown(8);
  pen.write("Credito creado con Quorvi", { x: LEFT, y: pen.cursor, font: "F2" });
  return buildPdfFile(pen.finish());
}

const LONGEST_NAME = 41;

/**
 * The name and the balance share a line: long ones get smaller letters. The factor is the average width of a letter.
 */
const fitSize = (text: string, width: number, letterWidth: number): number =>
  Math.min(22, Math.floor(width / (letterWidth * text.length)));

function drawHeader(pen: PdfPen, debt: FinanceDebtRecord): void {
  const { cursor } = pen;
  pen.drawBox({ x: LEFT, y: cursor - 104, width: WIDTH, height: 104, color: "050505" });
  const caption = { y: cursor - 30, size: 9, font: "F2", color: "94a3b8" } as const;
  const title = debt.direction === "charge" ? "Extracto de cobro" : "Extracto de credito";
  pen.write(title.toUpperCase(), { ...caption, x: 64 });
  const name = truncatePdfText(toPdfSafeText(debt.name) || "Registro Quorvi", LONGEST_NAME);
  const white = { font: "F2", color: "ffffff" } as const;
  pen.write(name, { ...white, x: 64, y: cursor - 58, size: fitSize(name, 345, 0.7) });
  pen.write("Saldo actual", { ...caption, x: 414 });
  const balance = formatMoney(getDebtCurrentBalance(debt));
  pen.write(balance, { ...white, x: 414, y: cursor - 60, size: fitSize(balance, 150, 0.5) });
  pen.moveDown(126);
}

function drawFigures(pen: PdfPen, statement: DebtStatement, movementCount: number): void {
  const { debt, payments, balanceAdjustments, generatedAt } = statement;
  const { installmentsEnabled, installmentAmount, remainingInstallments, annualRate, rateType } = debt;
  const [capital, interest, paidInterest] = [
    getDebtInitialBalance(debt),
    getScheduledInterestTotal(debt),
    getPaidInterestTotal({ payments }),
  ];
  const installment = installmentsEnabled ? formatMoney(installmentAmount) : "Libre";
  const remaining = installmentsEnabled ? String(remainingInstallments) : "Sin cuotas";
  const rate = `${annualRate}% ${debtRateTypes[rateType].shortLabel}`;
  pen.drawRow(["Cuota", installment, "Restantes", remaining, "Tasa", rate], [54, 100, 72, 84, 46, 80], {
    height: 34,
    background: "eef2ff",
    font: "F2",
  });
  pen.drawRow(
    ["Capital original", formatMoney(capital), "Aumentos", sum(balanceAdjustments), "Pagos", sum(payments)],
    [88, 92, 76, 86, 98, 78],
    { height: 34, font: "F2", size: 8 },
  );
  pen.drawRow(
    ["Capital + interes", formatMoney(capital + interest), "Movimientos", String(movementCount)],
    [98, 108, 86, 80],
  );
  const pendingInterest = formatMoney(subtractAmount(interest, paidInterest));
  pen.drawRow(["Interes pagado", formatMoney(paidInterest), "Interes pendiente", pendingInterest], [96, 110, 108, 120]);
  pen.drawRow(["Generado", generatedAt, "Creado con", "Quorvi"], [70, 210, 82, 120]);
}

const sum = (movements: readonly { amount: number }[]): string =>
  formatMoney(sumAmounts(movements, ({ amount }) => amount));

/** The height that a section needs to begin on this page: its title, its headings and one row. */
const SECTION_START = 90;

function drawSection(pen: PdfPen, title: string, columns: readonly string[], widths: readonly number[]): void {
  pen.makeRoom(SECTION_START);
  pen.moveDown(10);
  pen.write(title, { x: LEFT, y: pen.cursor, font: "F2", color: "334155" });
  pen.moveDown(18);
  pen.drawRow(columns, widths, { height: 24, background: "e2e8f0", font: "F2", size: 8 });
}

function drawMovements(pen: PdfPen, movements: readonly StatementMovement[]): void {
  const columns = ["Tipo", "Fecha", "Concepto", "Movimiento", "Saldo"];
  drawSection(pen, "MOVIMIENTOS DEL EXTRACTO", columns, [76, 104, 164, 104, 74]);
  for (const movement of movements) drawMovement(pen, movement);
  if (!movements.length) pen.drawRow(["Todavia no hay pagos ni aumentos registrados."], [420]);
}

function drawMovement(pen: PdfPen, movement: StatementMovement): void {
  pen.makeRoom(58);
  const isPayment = movement.movementType === "payment";
  const [background, accent] = isPayment ? ["f0fdf4", "166534"] : ["fff7ed", "9a3412"];
  const { cursor } = pen;
  const y = cursor - 12;
  pen.drawBox({ x: LEFT, y: cursor - 46, width: WIDTH, height: 50, color: background });
  pen.write(movement.movementLabel, { x: 52, y, size: 8, font: "F2", color: accent });
  pen.write(formatStatementDateTime(movement.movementDate), { x: 128, y, size: 7, color: "475569" });
  pen.write(truncatePdfText(movement.concept, 28), { x: 232, y, size: 8 });
  const amount = `${isPayment ? "-" : "+"}${formatMoney(movement.amount)}`;
  pen.write(amount, { x: 422, y, size: 9, font: "F2", color: accent });
  pen.write(formatMoney(movement.balanceAfter), { x: 507, y, size: 8, font: "F2" });
  const detail = truncatePdfText(describeMovement(movement), 92);
  pen.write(detail, { x: 52, y: cursor - 33, size: 7, color: "64748b" });
  pen.moveDown(56);
}

function describeMovement(movement: StatementMovement): string {
  const before = `Saldo anterior ${formatMoney(movement.balanceBefore)}`;
  if (movement.movementType === "balance_adjustment") {
    return `${before} | Saldo posterior ${formatMoney(movement.balanceAfter)}`;
  }
  const interest = getPaymentInterest(movement) + getPaymentInsurance(movement);
  const capital = formatMoney(getPaymentCapital(movement));
  return `Capital ${capital} | Interes y seguro ${formatMoney(interest)} | ${before}`;
}

function drawPlan(pen: PdfPen, installments: readonly DebtInstallment[]): void {
  const widths = [70, 96, 94, 90, 82, 90];
  drawSection(pen, "PLAN PROGRAMADO", ["Cuota", "Fecha", "Valor", "Capital", "Interes", "Saldo"], widths);
  for (const installment of installments) {
    const due = getInstallmentRest(installment);
    const date = toValidDate(installment.dueDate).toLocaleDateString("es-CO");
    const amounts = [getSplitTotal(due), due.capital, due.interest + due.insurance, installment.balanceAfter];
    pen.drawRow([`Cuota ${installment.index}`, date, ...amounts.map((amount) => formatMoney(amount))], widths);
  }
  if (!installments.length) pen.drawRow(["Este registro no tiene cuotas fijas."], [420]);
}

/** Formats a time as "05/03/2026 14:30", by the device's clock. */
function formatStatementDateTime(value: unknown): string {
  const date = toValidDate(value);
  if (!date.getTime()) return "Sin fecha";
  const pad = (part: number) => String(part).padStart(2, "0");
  const day = [pad(date.getDate()), pad(date.getMonth() + 1), date.getFullYear()].join("/");
  return `${day} ${pad(date.getHours())}:${pad(date.getMinutes())}`;
}
