/*
 * Mounts the trends page with fake timers and reads it as a user would: by its status line, its
 * cards and its buttons. The figures are calculated in the background, so readStatus must run the
 * timers before anything that depends on them is checked. Showing the page again with other props
 * stands for sales that arrive while it is open.
 */
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { click, find, findButton, prepareTestPage } from "../../ui/controls/testing/testPage";
import { ProductTrendsTab, type ProductTrendsTabProps } from "./ProductTrendsTab";

const show = prepareTestPage();
beforeEach(() => void vi.useFakeTimers());

/** Returns the status after the figures have been calculated in the background. */
function readStatus(): string | null {
  // React has to apply the updates that the timers cause before the text is read, hence act.
  act(() => vi.runAllTimers());
  return find('[role="status"]').textContent;
}

const today = { id: "v1", date: new Date().toISOString(), items: [{ productId: "pan", quantity: 2, price: 500 }] };
/**
 * The component group isn't a regular product, so only "Pan" gets a card.
 */
const shop: ProductTrendsTabProps = {
  activeInventory: [
    { id: "pan", name: "Pan" },
    { id: "flours", name: "Harinas", componentGroup: true },
  ],
  sold: { sales: [today], orders: [] },
};

test("figures wait for all sales, and each period begins with today", () => {
  // While sales are still being read, the page must not show figures of the few that it has.
  show(<ProductTrendsTab {...shop} salesOnDevice="reading" />);
  expect(readStatus()).toBe("Cargando ventas anteriores...");
  expect(document.querySelector("article")).toBeNull();

  show(<ProductTrendsTab {...shop} />);
  expect(readStatus()).toBe("1 venta registrada en el periodo");
  expect([...document.querySelectorAll("article")].map(({ ariaLabel }) => ariaLabel)).toEqual(["Pan"]);
  expect(findButton("Periodo siguiente").disabled).toBe(true);
  click(findButton("Periodo anterior"));
  expect(readStatus()).toBe("0 ventas registradas en el periodo");
  expect(findButton("Periodo siguiente").disabled).toBe(false);
  // Choosing a tab starts again at today, so the sale reappears although the page stood at the
  // previous month.
  click(findButton("Dia"));
  expect(readStatus()).toBe("1 venta registrada en el periodo");
  // Another sale updates the visible figures, as does made-to-order work that is paid at last.
  const work = { id: "p1", paymentMethod: "Efectivo", paymentStatus: "partial", items: today.items };
  // The work is dated 2024 and only partly paid, so the status below counts just the two sales.
  const ordered = { ...work, date: "2024-03-01", operationalDate: "2024-03-01" };
  show(<ProductTrendsTab {...shop} sold={{ sales: [today, { ...today, id: "v2" }], orders: [ordered] }} />);
  expect(readStatus()).toBe("2 ventas registradas en el periodo");
  // The balance paid today brings the old work into today's figures: one sale and one order make
  // 2, with 2 + 2 units. The card's text joins label and value without a space, hence "Unidades4".
  const paid = { ...ordered, paymentStatus: "paid", madeToOrderDownPayment: { balancePaidAt: today.date } };
  show(<ProductTrendsTab {...shop} sold={{ sales: [today], orders: [paid] }} />);
  expect(readStatus()).toBe("2 ventas registradas en el periodo");
  expect(find("article").textContent).toContain("Unidades4");
});

test("a device without all sales says so, and a restaurant without dishes how to begin", () => {
  show(
    <ProductTrendsTab activeInventory={[]} sold={{ sales: [], orders: [] }} salesOnDevice="partial" restaurantMode />,
  );
  expect(readStatus()).toBe("0 cuentas cobradas en el periodo");
  expect(document.body.textContent).toContain("aún no tiene todas las ventas");
  expect(document.body.textContent).toContain("Agrega platos y bebidas para ver tendencias.");
});
