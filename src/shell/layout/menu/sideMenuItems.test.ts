/*
 * Checks which pages each kind of person finds in the side menu, and in what order a stored
 * arrangement puts them. Each case describes a person by a few fields; buildMenu fills in the
 * rest, derives the flags with the real getAccessFlags and calls buildSideMenuItems. A change to
 * the access rules can therefore fail these tests as well as a change to the lists. The results
 * are compared as one string, so order counts too.
 */
import { expect, test } from "vitest";
import type { StoreRecord } from "../../../core/rules/accountRecords";
import type { TeamProfile } from "../../../core/rules/profiles";
import { getAccessFlags } from "../../settings/accessFlags";
import { orderMenuItems } from "./menuOrder";
import { buildSideMenuItems } from "./sideMenuItems";

const shop: StoreRecord = { id: "s1", catalogEnabled: true, fiadosEnabled: true, importsEnabled: true };
const restaurant: StoreRecord = { ...shop, businessType: "restaurant", restaurant: { enabled: true } };
/**
 * The numbers differ, so a badge that shows the wrong count is noticed.
 */
const waiting = { orders: 3, customOrders: 0, dueCredits: 2, adminRequests: 1, buyersInbox: 0, lowStockProducts: 0 };

interface Person {
  store?: StoreRecord;
  profile?: Partial<TeamProfile>;
  isMatrixAdmin?: boolean;
}

/**
 * Defaults to a profile with the role "sales" and no permissions, in the plain shop. isDeveloper
 * is true for everyone, so the cases without isMatrixAdmin also show that this alone doesn't bring
 * up the developer panel.
 */
function buildMenu({ store = shop, profile = {}, isMatrixAdmin = false }: Person) {
  const person: TeamProfile = { id: "p1", name: "Ana", role: "sales", storeId: "s1", permissions: [], ...profile };
  const flags = getAccessFlags({ store, profile: person, isMatrixAdmin, hasInventoryRows: true, isOnline: true });
  const translate = (spanish: string) => spanish;
  return buildSideMenuItems({ flags, store, profile: person, pending: waiting, translate, isDeveloper: true });
}

test.each<Person & { who: string; menu: string }>([
  { who: "a shop's seller", profile: { role: "seller" }, menu: "Carrito, Catálogo" },
  { who: "a seller of a shop without a catalog", store: { id: "s1" }, profile: { role: "seller" }, menu: "Carrito" },
  { who: "a waiter", store: restaurant, profile: { role: "seller" }, menu: "Tomar pedido, Menú digital" },
  {
    who: "a cashier with the finances, but not the store credit",
    profile: { permissions: ["finances"] },
    menu: "Ventas, Inventario, Proveedores, Importaciones, Finanzas",
  },
  {
    who: "a shop's administrator",
    isMatrixAdmin: true,
    menu: "Ventas, Pedidos 3, Estado de encargos 0, Inventario, Proveedores, Importaciones, Catálogo, Finanzas, Fiados 2, Administración 1, Panel desarrollador",
  },
  {
    who: "a restaurant's administrator",
    store: restaurant,
    isMatrixAdmin: true,
    menu: "Inicio, Tomar pedido, Operación 3, Menú, Compras e insumos, Menú digital, Comensales, Caja y resultados, Administración 1, Panel desarrollador",
  },
])("$who finds in the menu: $menu", ({ menu, ...person }) => {
  // Only an undefined badge is dropped. A badge of 0 stays in the text, as in "Estado de encargos
  // 0", although MenuBadge wouldn't draw it.
  const entries = buildMenu(person).map(({ label, badge }) => [label, badge].filter((part) => part !== undefined));
  expect(entries.map((entry) => entry.join(" ")).join(", ")).toBe(menu);
});

// Pages missing from the saved order share one place and keep their built order. With two saved
// ids they get place 2 and the finances 3; in the second case the finances were saved first and
// get 0. The unknown id "gone" adds no entry.
test.each<Person & { name: string; saved: string[]; order: string }>([
  {
    name: "what was never placed follows, the finances last",
    saved: ["inventory", "pos"],
    order: "inventory pos orders customOrders suppliers imports catalog fiados admin developer finances",
  },
  {
    name: "finances stay where they were put",
    saved: ["finances", "gone", "developer"],
    order: "finances developer pos orders customOrders inventory suppliers imports catalog fiados admin",
  },
  {
    name: "an order from before the store was a restaurant counts for nothing",
    store: restaurant,
    saved: ["inventory", "pos"],
    order: "restaurantHome pos orders inventory suppliers catalog crm finances admin developer",
  },
])("$name", ({ saved, order, ...person }) => {
  // These cases run as administrator to get the long menus, so that there is something to sort.
  const items = orderMenuItems(buildMenu({ ...person, isMatrixAdmin: true }), saved);
  expect(items.map(({ id }) => id).join(" ")).toBe(order);
});
