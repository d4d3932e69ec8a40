/*
 * Renders the toolbar with a faked width and checks what people can find in it: the layout, the
 * name and text of the alerts button, and the entries of the menu. Elements report the width held
 * in one shared variable, so a test chooses the layout by setting it before it renders.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { click, find, findButton, prepareTestPage } from "../../ui/controls/testing/testPage";
import { InventoryToolbar } from "./InventoryToolbar";

const show = prepareTestPage();
const task = vi.fn();
/**
 * Read at each measurement and not reset between tests. The menu test runs with the 1,120 that the
 * last row above it leaves behind.
 */
let width = 1_120;
beforeEach(() => {
  vi.stubGlobal("matchMedia", () => ({ matches: false }));
  vi.spyOn(HTMLElement.prototype, "getBoundingClientRect").mockImplementation(() => new DOMRect(0, 0, width, 44));
});

const toolbar = {
  restaurantMode: false,
  canEdit: true,
  searchTerm: "",
  setSearchTerm: task,
  inventoryAlertsCount: 0,
  inventoryAlertBump: false,
  hiddenProductsCount: 3,
  componentGroupsCount: 2,
  onOpenAlerts: task,
  onOpenComponentGroups: task,
  onOpenCreate: task,
};

const laterTasks = { onOpenInventoryVerification: task, onOpenHiddenProducts: task, onOpenCatalogImport: task };

function openMenu(name: string): (string | null)[] {
  click(findButton(name));
  return [...document.querySelectorAll('[role="menuitem"]')].map(({ textContent }) => textContent);
}

// The widths lie on both sides of the limit. With 100 alerts the badge stops at "99+" while the
// accessible name keeps the exact number, and with none there is no badge, so the wide button
// holds just its word.
test.each([
  { width: 1_119, layout: "compact", alerts: "100", text: "99+", name: "Alertas de inventario pendientes: 100" },
  { width: 1_120, layout: "wide", alerts: "0", text: "Alertas", name: "Alertas de inventario pendientes" },
])("$width pixels make it $layout, and $alerts alerts read $text", ({ width: given, layout, alerts, text, name }) => {
  width = given;
  show(<InventoryToolbar {...toolbar} inventoryAlertsCount={Number(alerts)} />);
  expect(find("[data-quorvi-inventory-toolbar-layout]").dataset.quorviInventoryToolbarLayout).toBe(layout);
  expect(findButton(name).textContent).toBe(text);
});

test("the menu offers what the profile may do and what there is", () => {
  show(<InventoryToolbar {...toolbar} {...laterTasks} />);
  expect(openMenu("Mas acciones de inventario")).toEqual([
    "Ver grupos de componentes creados (2)",
    "Verificacion de inventario",
    "Ver productos ocultos (3)",
    "Importar catalogo desde web o PDF",
  ]);
  // The menu is still open from the first part, so its entries are read without another click.
  show(<InventoryToolbar {...toolbar} {...laterTasks} restaurantMode canEdit={false} onOpenTrends={task} />);
  expect([...document.querySelectorAll('[role="menuitem"]')].map(({ textContent }) => textContent)).toEqual([
    "Conteo físico de menú e insumos",
    "Ver platos y bebidas ocultos (3)",
    "Tendencias del menú",
  ]);
  expect(() => findButton("Nuevo plato o bebida")).toThrow();

  // Without the right to edit and without optional tasks no entry is left, and then the menu's
  // button is gone too.
  show(<InventoryToolbar {...toolbar} canEdit={false} />);
  expect(() => findButton("Mas acciones de inventario")).toThrow();
});
