import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { defaultCustomOrderStatuses } from "../../../sales/customOrders/customOrderStatuses";
import { find, findButton, insert, prepareTestPage } from "../../../ui/controls/testing/testPage";
import type { CustomOrderChanges } from "../changes/customOrderChanges";
import { CustomOrdersPage } from "./CustomOrdersPage";
import type { CustomOrderViewState } from "./useCustomOrdersView";

const show = prepareTestPage();
const FILTER_KEY = "quorvi-custom-orders:last-status-filter:s%201:ana";

const task = (id: string, text: string) => ({ id, text, done: false });
const cake = {
  id: "cake",
  customerName: "Eva",
  items: [
    { id: "p1", name: "Torta", quantity: 2, madeToOrder: true },
    { id: "p2", name: "Croissant", quantity: 12 },
  ],
  customOrder: {
    enabled: true,
    statusId: "created",
    products: [{ name: "Torta", quantity: 2, checklist: [task("a", "Hornear")] }],
    checklistEnabled: true,
    checklist: [task("a", "Torta: Hornear"), task("b", "Comprar velas")],
  },
};
const bicycle = {
  id: "bicycle",
  customerName: "Rosa",
  paymentMethod: "Fiado",
  layawayRemainingBalance: 126_000,
  customOrder: { enabled: true, statusId: "done", isCompleted: true, completedAt: "2026-01-10" },
};
const bread = {
  id: "bread",
  customerName: "Luis",
  orderNote: "Sin sal",
  formAnswers: [{ id: "a1", label: "Nombre de quien recibe", value: "Elvira Ríos" }],
  customOrder: { enabled: true, statusId: "created", dueDate: "2026-03-14" },
};

function open(restoreViewState: CustomOrderViewState | null = null) {
  const actions = { onOpenOrder: vi.fn(), onOpenCustomer: vi.fn(), showNotification: vi.fn() };
  const toggleTask = vi.fn();
  show(
    <CustomOrdersPage
      key={restoreViewState ? "again" : "first"}
      {...actions}
      activeStoreId="s 1"
      profileId="ana"
      orders={[cake, bread, bicycle]}
      customOrderStatuses={defaultCustomOrderStatuses}
      activeCustomers={[]}
      today="2026-03-10"
      ordersOnDevice="whole"
      changes={{ toggleTask } as Partial<CustomOrderChanges> as CustomOrderChanges}
      getPaymentShell={vi.fn()}
      onAddMadeToOrderPayment={vi.fn()}
      restoreViewState={restoreViewState}
    />,
  );
  return { ...actions, toggleTask };
}

const press = (element: HTMLElement) => act(async () => element.click());
const readCards = () => [...document.querySelectorAll("article")].map((card) => card.textContent ?? "");

beforeEach(() => {
  localStorage.clear();
  // The test page lays nothing out.
  Element.prototype.scrollIntoView = vi.fn();
});

test("a tap on a card opens its order, and one on what stands in it does only what that says", async () => {
  const { onOpenOrder, onOpenCustomer, toggleTask } = open();
  await press(findButton("Eva"));
  expect(onOpenCustomer).toHaveBeenCalledWith(cake, expect.anything());
  await press(find("article input[type=checkbox]"));
  expect(toggleTask).toHaveBeenCalledWith(cake, expect.objectContaining({ id: "a" }));
  expect(onOpenOrder).not.toHaveBeenCalled();
  await press(find("article h3"));
  expect(onOpenOrder).toHaveBeenCalledWith(cake, {
    statusFilter: "active",
    listSortMode: "due",
    searchTerm: "",
    isSearchOpen: false,
    scrollTop: 0,
  });
});

test("what is promised first comes first, and whoever packs it reads what goes along", () => {
  open();
  expect(readCards()).toEqual([
    expect.stringContaining("Luis"),
    expect.stringMatching(/Eva.*También lleva: 12x Croissant/),
  ]);
});

test("whoever makes it reads the till's note, and finds an order by what its buyer answered", async () => {
  open();
  expect(readCards()[0]).toContain("Nota: Sin sal");
  await press(find('[aria-label="Buscar"]'));
  await act(async () => insert(find("input"), "elvira"));
  expect(readCards()).toEqual([expect.stringContaining("Luis")]);
});

test("a promised day can become another one", async () => {
  open();
  await press(find('[aria-label^="Cambiar vencimiento"]'));
  expect(find("[role=dialog]").textContent).toContain("14 de mar de 2026");
});

test("tasks of the whole order stand beside those of its products, each once", () => {
  open();
  const tasks = [...document.querySelectorAll("article li")].map((item) => item.textContent);
  expect(tasks).toEqual(["Hornear", "Comprar velas"]);
});

test("a search goes on while its field is hidden, and whoever comes back finds all as it was", async () => {
  open();
  await press(find("[aria-label=Buscar]"));
  insert(find<HTMLInputElement>("input[type=search]"), "velas");
  await press(find("[aria-label=Buscar]"));
  expect(readCards()).toEqual([expect.stringContaining("Eva")]);
  open({ statusFilter: "all", listSortMode: "due", searchTerm: " luis ", isSearchOpen: true, scrollTop: 0 });
  expect(readCards()).toEqual([expect.stringContaining("Luis")]);
  expect(find("[aria-pressed=true]").textContent).toBe("Todos");
});

test("who fetches finished work is found without another filter, with what they still owe", async () => {
  open();
  expect(readCards()).toHaveLength(2);
  await press(find("[aria-label=Buscar]"));
  insert(find<HTMLInputElement>("input[type=search]"), "rosa");
  expect(readCards()).toEqual([expect.stringMatching(/126\.000.*Lo cobra un administrador en Fiados/)]);
});

test("the chosen filter stays on the device, as long as there is such a step", async () => {
  localStorage.setItem(FILTER_KEY, "status:gone");
  open();
  expect(localStorage.getItem(FILTER_KEY)).toBe("active");
  await press(findButton("En produccion"));
  expect(localStorage.getItem(FILTER_KEY)).toBe("status:production");
  expect(document.body.textContent).toContain("Sin encargos activos");
});
