/*
 * Draws the whole debt overview on a test page and reads its text and cards back, so that order,
 * totals, filters and empty places are checked together. The fixtures are plain partial debts that
 * openTestDebts turns into a panel. openOverview draws that panel and returns showSection, which
 * draws it again for another side, while listCards and choose read and press what is on the page.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { click, findButton, prepareTestPage } from "../../../ui/controls/testing/testPage";
import { DebtOverview } from "../DebtOverview";
import type { DebtSection } from "../debtPanel";
import { applyDebtPayment } from "../records/debtPayments";
import { openTestDebts } from "../testing/openTestDebts";

const draw = prepareTestPage();
beforeEach(() => {
  // The filters are kept in localStorage, so without this a choice made in one test would shape
  // the lists of the next.
  localStorage.clear();
  Element.prototype.scrollIntoView = () => {};
});

/**
 * At 17:00 UTC the calendar day is the same throughout the Americas and Europe, so the fixtures
 * don't sit on the edge of a day there.
 */
const due = (day: string) => ({ nextDueDate: `2026-04-${day}T17:00:00.000Z` });
const rosa = { contactId: "rosa", contactName: "Rosa Díaz" };
const simple = { principal: 300_000, totalInstallments: 3 };
const loan = { id: "loan", name: "Banco", mode: "credit", principal: 1_000_000, totalInstallments: 12, ...due("20") };
const flour = { id: "flour", name: "Harina", ...simple, ...due("05"), ...rosa };
const fridge = { id: "fridge", name: "Nevera", ...simple, ...due("05") };
const free = { id: "free", name: "Fiado de mamá", principal: 50_000, installmentsEnabled: false };
const settled = { id: "settled", name: "Moto", ...simple, currentBalance: 0 };
const lent = { id: "lent", direction: "charge", name: "Préstamo a Luis", ...simple, ...due("10") };

/** Draws the overview again when the side changes, as the page does. */
function openOverview(debts: object[]) {
  const { panel } = openTestDebts(debts);
  const showSection = (section: DebtSection) =>
    draw(<DebtOverview panel={{ ...panel, section }} sync={null} onChooseSection={vi.fn()} />);
  showSection("debts");
  return { panel, showSection };
}

/**
 * Counts the lists of the whole page: 0 holds the upcoming installments and 1 the open debts. That
 * is so only while something is upcoming, since an empty section draws no list and the debts would
 * move to 0. The first button of a card is the debt's name.
 */
const listCards = (list: number) =>
  [...(document.querySelectorAll("ul")[list]?.children ?? [])].map((card) => card.querySelector("button")?.textContent);

const choose = (filter: RegExp, choice: string) => {
  const menu = [...document.querySelectorAll("button")].find((button) => filter.test(button.ariaLabel ?? ""));
  if (menu) click(menu);
  const entries = [...document.querySelectorAll<HTMLElement>("[role=menuitemradio]")];
  click(entries.find((entry) => entry.textContent?.startsWith(choice)) ?? document.body);
};

// Harina and Nevera share the 5th and keep the order of the records, before Banco on the 20th. The
// total is 1,000,000 + 300,000 + 300,000 + 50,000 = 1,650,000: the paid debt adds nothing and the
// loan to Luis belongs to the other side.
test("what is due first stands first, and what is free or paid isn't due", () => {
  openOverview([loan, flour, fridge, free, settled, lent]);
  expect(listCards(0)).toEqual(["Harina", "Nevera", "Banco"]);
  expect(listCards(1)).toEqual(["Banco", "Harina", "Nevera", "Fiado de mamá"]);
  // Formatted money can hold non-breaking spaces, which wouldn't match the plain ones in the
  // expected texts.
  const text = document.body.textContent?.replaceAll("\u00a0", " ");
  expect(text).toContain("Total adeudado$ 1.650.000");
  expect(text).toContain("4 activas");
  expect(text).toContain("RestanSin cuotas");
});

test("of an installment that was paid in part, the rest is due next", () => {
  const { panel } = openTestDebts([flour]);
  // Three installments of 300,000 make 100,000 each, so a part payment of 30,000 leaves 70,000 in
  // both the figures and the card.
  const [debt] = panel.records.map((record) => applyDebtPayment(record, { amount: 30_000, kind: "partial" }, "s1"));
  openOverview([debt ?? {}]);
  const text = document.body.textContent?.replaceAll("\u00a0", " ");
  expect(text).toContain("Proxima cuota$ 70.000");
  expect(text).toContain("Harina$ 70.000");
  expect(text).toContain("Abonado $ 30.000");
});

test("each side keeps its filters, and one of a contact who is gone ends", () => {
  const { showSection } = openOverview([loan, flour, lent]);
  choose(/^Tipo/, "Simples");
  choose(/^Contacto/, "Rosa Díaz");
  expect(listCards(1)).toEqual(["Harina"]);
  showSection("charges");
  findButton("Tipo: Todos");
  expect(listCards(1)).toEqual(["Préstamo a Luis"]);
  showSection("debts");
  findButton("Tipo: Simples");
  findButton("Contacto: Rosa Díaz");

  // Rosa's only debt is gone, so her filter is cleared while the type stays "simple". Banco is a
  // full credit and doesn't pass that type, hence the message about the filters.
  openOverview([loan, lent]);
  findButton("Contacto: Contactos");
  expect(document.body.textContent).toContain("No hay creditos que coincidan con estos filtros.");
  expect(localStorage.getItem("quorvi-finance-debts-filters:s1:debts")).toBe('{"type":"simple","contactId":""}');
});

// The paid debt is no open one, so the filters have hidden nothing and their message must not
// appear.
test("where everything is paid, the way to a new debt is shown", () => {
  openOverview([settled]);
  for (const text of ["0 meses", "Sin pagos", "Crea una deuda", "No hay deudas registradas."]) {
    expect(document.body.textContent).toContain(text);
  }
  expect(document.body.textContent).not.toContain("No hay creditos que coincidan");
});

test("beside a debt without instalments, nobody reads that there is none", () => {
  openOverview([free]);
  expect(document.body.textContent).toContain("Sin fechas fijas.");
  expect(document.body.textContent).not.toMatch(/No hay deudas registradas|Crea una deuda/);
});

// Only the first case still counts as reading: neither a time nor an error has come back. Either
// of them ends the waiting, even when the sync failed.
test.each([
  { lastAt: "", error: "", told: "Cargando deudas..." },
  { lastAt: "", error: "sync-error", told: "No hay deudas registradas." },
  { lastAt: "2026-04-01T12:00:00.000Z", error: "", told: "No hay deudas registradas." },
] as const)("a new device says «$told»", ({ told, ...answer }) => {
  const { panel } = openTestDebts();
  draw(<DebtOverview panel={panel} sync={{ loading: false, ...answer }} onChooseSection={vi.fn()} />);
  expect(document.body.textContent).toContain(told);
});
