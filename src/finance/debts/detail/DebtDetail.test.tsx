/*
 * Draws the debts' windows over test records and checks them by the text and buttons a person
 * would find. `openWindows` prepares a panel, opens the wanted windows on it and draws them; the
 * `press` it returns clicks a button and draws again, so that the next expectation sees the
 * result. The debt and the charge belong to the same contact, which the last test needs in order
 * to add them up.
 */
import { beforeEach, expect, test } from "vitest";
import { click, find, findButton, insert, prepareTestPage } from "../../../ui/controls/testing/testPage";
import { DebtWindows } from "../DebtWindows";
import type { OpenDebtWindows } from "../debtPanel";
import { openTestDebts } from "../testing/openTestDebts";

const draw = prepareTestPage();
// Whatever one test leaves in the browser's storage would otherwise still be there for the next.
beforeEach(() => localStorage.clear());

const rosa = { contactId: "rosa", contactName: "Rosa" };
const payment = { amount: 100_000, capital: 100_000 };
/**
 * The balance agrees with the payments: 500,000 less three times 100,000 leaves 200,000.
 */
const debt = {
  id: "debt",
  name: "Harina",
  principal: 500_000,
  currentBalance: 200_000,
  totalInstallments: 5,
  ...rosa,
  payments: ["03", "02", "01"].map((day) => ({ ...payment, id: day, note: `Pago ${day}`, date: `2026-03-${day}` })),
};
/**
 * No balance is given here. The contact test counts the full 90,000 as still owed.
 */
const charge = {
  id: "charge",
  direction: "charge",
  name: "Moto",
  principal: 90_000,
  installmentsEnabled: false,
  ...rosa,
};

function openWindows(debts: object[], windows: Partial<OpenDebtWindows>) {
  const opened = openTestDebts(debts);
  const { panel } = opened;
  // The copy takes the panel's windows and records as they are at the moment of drawing.
  const drawAll = () => draw(<DebtWindows panel={{ ...panel }} />);
  const press = (name: string) => {
    click(findButton(name));
    drawAll();
  };
  panel.show(windows);
  drawAll();
  return { ...opened, press };
}

test("the newest payment stands alone until somebody asks for the others", () => {
  const { press } = openWindows([debt], { detailId: "debt" });
  // Matches the notes "Pago 03" to "Pago 01" in page order, so it checks the sorting as well as
  // the number of rows.
  const listPayments = () => document.body.textContent?.match(/Pago 0\d/g);
  expect(listPayments()).toEqual(["Pago 03"]);
  press("Ver 2 pagos anteriores");
  expect(listPayments()).toEqual(["Pago 03", "Pago 02", "Pago 01"]);
  press("Ocultar pagos anteriores");
  expect(listPayments()).toEqual(["Pago 03"]);
});

test("what is paid can only be raised", () => {
  // Only the balance is replaced. The payments stay as they were, because the button for paying
  // goes by `currentBalance` alone.
  openWindows([{ ...debt, currentBalance: 0 }], { detailId: "debt" });
  expect(["Pagar", "Aumentar"].map((name) => findButton(name).disabled)).toEqual([true, false]);
});

test("what is paid as each can has neither installments nor interest", () => {
  const { press } = openWindows([charge], { detailId: "charge" });
  // `textContent` joins the three facts of the state card without any space between them.
  expect(document.body.textContent).toContain("Abonos libresSin fechas fijas0% EM");
  expect(document.body.textContent).toContain("Este registro no tiene cuotas fijas.");
  press("Resumen de intereses");
  expect(document.body.textContent?.match(/No aplica/g)).toHaveLength(5);
});

test("a contact stands for what they owe and are owed, and is changed in all of it", () => {
  const { panel, press } = openWindows([debt, charge], { contactBook: { contactId: "" } });
  // The button is found by its whole text run together. The sum is 200,000 for the debt plus
  // 90,000 for the charge, and a non-breaking space follows the currency sign.
  press("ContactoRosa2 activos · 0 pagados$\u00a0290.000");
  press("Editar");
  const name = find<HTMLInputElement>('input[placeholder="Nombre completo o empresa"]');
  insert(name, " Díaz");
  press("Guardar contacto");
  // Debt and charge hold their own copy of the contact's name, so both have to change.
  expect(panel.records.map(({ contactName }) => contactName)).toEqual(["Rosa Díaz", "Rosa Díaz"]);
});
