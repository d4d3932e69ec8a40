import { act } from "react";
import { expect, test, vi } from "vitest";
import type { OrderListEntry } from "../../sales/records/orderListEntry";
import { click, find, findButton, prepareTestPage } from "../../ui/controls/testing/testPage";
import { OrderCard, type OrderCardProps } from "./OrderCard";
import type { OrderCardPage } from "./orderActions";

const show = prepareTestPage();

const item = { name: "Café", price: 50_000, quantity: 2, cost: 20_000 };
const sold: OrderListEntry = { id: "o1", sourceType: "order", status: "delivered", total: 100_000, items: [item] };
const openMenu = { customers: [], running: {}, printedGuides: [], hasEditTransaction: () => false };

function createPage(changes: Partial<OrderCardPage> = {}): OrderCardPage {
  const rights = { canManageOrders: true, canVoidSales: true, canViewOrderProfit: true, canEditOrdersInCart: true };
  return {
    permissions: { ...rights, canManageCatalogPayments: true },
    actions: {},
    profiles: [],
    findProduct: vi.fn(),
    copyGuideNumber: vi.fn(),
    showNotification: vi.fn(),
    toggleOrderActionsMenu: vi.fn(),
    closeOrderActionsMenu: vi.fn(),
    toggleOrderSummary: vi.fn(),
    ...changes,
  };
}

const showCard = (props: Partial<OrderCardProps> = {}) =>
  show(<OrderCard order={sold} page={createPage()} isSummaryOpen={false} {...props} />);

test("of two orders only the one that changes is drawn again", () => {
  const findProduct = vi.fn();
  const page = createPage({ findProduct });
  const other = { ...sold, id: "o2", items: [{ name: "Pan" }] };
  const showBoth = (order: OrderListEntry, menu?: typeof openMenu) =>
    show(
      <>
        <OrderCard order={order} page={page} isSummaryOpen={false} openMenu={menu} />
        <OrderCard order={other} page={page} isSummaryOpen={false} />
      </>,
    );
  showBoth(sold);
  findProduct.mockClear();
  showBoth({ ...sold, status: "canceled" }, openMenu);
  expect(new Set(findProduct.mock.calls.flat())).toEqual(new Set([item]));
});

test("an order shows by which number its buyer asks about it, where that is another one", () => {
  showCard({ order: { ...sold, orderNumber: "QV-1", buyerOrderNumber: "CAT-1" } });
  expect(document.body.textContent).toContain("Para el comprador: #CAT-1");
  showCard({ order: { ...sold, orderNumber: "CAT-1", buyerOrderNumber: "CAT-1" } });
  expect(document.body.textContent).not.toContain("Para el comprador");
});

test("whoever brings an order reads until when, where, and how much is still to be paid", () => {
  const bouquet = {
    ...sold,
    status: "pending",
    orderNote: "Para Diana",
    customerSnapshot: { name: "Carlos", address: "Carrera 15" },
    shipping: { enabled: true, amount: 8_000 },
    customOrder: { enabled: true, dueDate: "2026-05-09", note: "Timbre 2" },
    madeToOrderDownPayment: { enabled: true, amount: 60_000, remainingAmount: 40_000 },
  };
  showCard({ order: bouquet });
  const read = () => document.body.textContent?.replaceAll("\u00a0", " ");
  expect(read()).toMatch(/Entregar: sábado, 9 de mayo · Carrera 15Nota: Para Diana\nTimbre 2/);
  expect(read()).toContain("Total: $ 100.000Por cobrar: $ 40.000");
  showCard({ order: { ...bouquet, status: "delivered", madeToOrderDownPayment: undefined } });
  expect(read()).not.toMatch(/Entregar:|Por cobrar/);
});

test("the card lists four products and hands its place to the page", () => {
  const page = createPage();
  showCard({ page, place: "all", order: { ...sold, items: Array.from({ length: 6 }, () => item) } });
  expect(document.querySelectorAll("li")).toHaveLength(4);
  click(findButton("Ver resumen"));
  expect(page.toggleOrderSummary).toHaveBeenCalledWith("all:order:o1");
  click(find('[aria-label="Opciones del pedido"]'));
  expect(page.toggleOrderActionsMenu).toHaveBeenCalledWith("all:order:o1", expect.objectContaining({ id: "o1" }));
});

test("what is chosen in the menu closes it, and what runs already can't be chosen", () => {
  const requestOrderCancellation = vi.fn();
  const shareOrderGuideImage = vi.fn();
  const page = createPage({ actions: { requestOrderCancellation, shareOrderGuideImage } });
  const order = { ...sold, shipping: { envios99: { provider: "99envios", guideNumber: "77" } } };
  showCard({ order, page, openMenu: { ...openMenu, running: { guideImage: "o1" } } });
  click(findButton("Preparando guia..."));
  expect(page.closeOrderActionsMenu).not.toHaveBeenCalled();
  click(findButton("Anular"));
  expect(page.closeOrderActionsMenu).toHaveBeenCalled();
  expect(requestOrderCancellation).toHaveBeenCalledWith(order);
  expect(shareOrderGuideImage).not.toHaveBeenCalled();
});

test("the card names its customer and what to pack as the order has them", () => {
  const cheese = { name: "Queso", weightPricingEnabled: true, weightQuantity: 0.75, price: 17_175, quantity: 1 };
  showCard({ order: { ...sold, customerSnapshot: { name: "Lucía Ruiz" }, items: [item, cheese] } });
  expect(document.body.textContent).toContain("Lucía Ruiz");
  expect([...document.querySelectorAll("li")].map((line) => line.textContent?.replace(/\s/g, " "))).toEqual([
    "2x Café$ 100.000",
    "0,75 kg de Queso$ 17.175",
  ]);
});

test("what the shop had sold already is said once", () => {
  showCard({ order: { ...sold, status: "stock_unavailable", paymentStatus: "paid" } });
  const chips = [...document.querySelectorAll("article > div > span")].map(({ textContent }) => textContent);
  expect(chips).toEqual(["SIN STOCK", "Contabilizado"]);
});

test("a picture that doesn't load gives way to the next, and the last to a sign", () => {
  showCard({ order: { ...sold, items: [{ ...item, image: "/old.jpg", product: { image: "/new.jpg" } }] } });
  const picture = () => document.querySelector("li img");
  const fail = () => act(() => void picture()?.dispatchEvent(new Event("error")));
  expect(picture()?.getAttribute("src")).toBe("/old.jpg");
  fail();
  expect(picture()?.getAttribute("src")).toBe("/new.jpg");
  fail();
  expect(picture()).toBeNull();
});

test("the summary tells what a payment provider kept, and its profit to whoever may see it", () => {
  const order = { ...sold, catalogPayment: { provider: "wompi", grossAmount: 100_000, feeAmount: 3_500 } };
  const readSummary = () => find('[aria-label="Resumen"]').textContent?.replace(/\s/g, "");
  showCard({ order, isSummaryOpen: true });
  expect(readSummary()).toMatch(
    /Sindescuento\$0Ganancia\$56\.500Totalpagado\$100\.000Comisióndepasarela-\$3\.500Totalrecibido\$96\.500$/,
  );
  const page = createPage();
  showCard({
    order,
    isSummaryOpen: true,
    page: { ...page, permissions: { ...page.permissions, canViewOrderProfit: false } },
  });
  expect(readSummary()).not.toContain("Ganancia");
});
