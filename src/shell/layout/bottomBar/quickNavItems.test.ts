/*
 * Checks the path from a store record to the pages in its bottom bar, as a table of cases. Each
 * row builds access flags, lists the pages the profile may open, lets chooseBottomBarIds pick
 * among them and compares a single string, so order, repeats and dots are checked together.
 * Nothing is mocked, so a change to the access rules can also make rows fail.
 */
import { expect, test } from "vitest";
import type { StoreRecord } from "../../../core/rules/accountRecords";
import { getAccessFlags } from "../../settings/accessFlags";
import { listBottomBarPages } from "./bottomBarPages";
import { chooseBottomBarIds } from "./quickNavItems";

const restaurant = { businessType: "restaurant", restaurant: { enabled: true } };
/**
 * The spread is shallow: this nested object replaces the one above as a whole, which is why
 * enabled is repeated.
 */
const deliveryKitchen = { ...restaurant, restaurant: { enabled: true, operatingModel: "delivery_first" } };
const allModules = { importsEnabled: true, fiadosEnabled: true, internalChatEnabled: true, catalogEnabled: true };

interface Bar {
  bar: string;
  /**
   * Typed as unknown because a stored value may have any shape; one row passes a plain string and
   * another mixes in a number.
   */
  saved?: unknown;
  settings?: Partial<StoreRecord>;
  role?: "master" | "sales" | "seller";
  pending?: Partial<Parameters<typeof listBottomBarPages>[0]["pending"]>;
  /** The pages shown; `*` marks a dot. */
  shows: string;
}

// For the repeated and unknown pages, "trends" and 7 match no allowed id and the second "pos" is
// dropped, which leaves "pos orders". For the cashier who saved only "finances", nothing allowed
// remains, so the four defaults are used and filtered down to "inventory pos".
test.each<Bar>([
  { bar: "nothing was chosen", shows: "orders inventory pos finances" },
  { bar: "no list", saved: "pos", shows: "orders inventory pos finances" },
  { bar: "repeated and unknown pages", saved: ["pos", "pos", "trends", 7, "orders"], shows: "pos orders" },
  {
    bar: "more than six",
    saved: ["support", "imports", "fiados", "catalog", "internalChat", "pos", "orders", "finances"],
    settings: allModules,
    shows: "support imports fiados catalog internalChat pos",
  },
  { bar: "a cashier's", saved: ["orders", "orders", "trends", "support"], role: "sales", shows: "support" },
  { bar: "nothing that a cashier may open", saved: ["finances"], role: "sales", shows: "inventory pos" },
  { bar: "a seller's", saved: ["orders"], settings: allModules, role: "seller", shows: "pos catalog" },
  { bar: "a seller's without a catalog", saved: ["orders"], role: "seller", shows: "pos" },
  {
    bar: "a waiter's",
    saved: ["orders"],
    settings: { ...restaurant, ...allModules },
    role: "seller",
    shows: "pos catalog",
  },
  {
    bar: "a restaurant's, with a shop's default pages",
    saved: ["orders", "inventory", "pos", "finances"],
    settings: restaurant,
    shows: "restaurantHome pos orders inventory finances",
  },
  {
    bar: "a restaurant's, with the same pages in an order of its own",
    saved: ["pos", "inventory", "orders", "finances"],
    settings: restaurant,
    shows: "pos inventory orders finances",
  },
  { bar: "a delivery kitchen's", settings: deliveryKitchen, shows: "orders pos inventory finances" },
  {
    bar: "where something waits",
    pending: { orders: 1, buyersInbox: 2, lowStockProducts: 1 },
    shows: "orders* inventory* pos* finances",
  },
  {
    bar: "where dots aren't wanted",
    settings: { mobileNavPendingDotsEnabled: false },
    pending: { orders: 1 },
    shows: "orders inventory pos finances",
  },
])("the bottom bar: $bar", ({ saved, settings, role = "master", pending, shows }) => {
  // The row's settings are spread last, so they can add to or override the basic record.
  const store: StoreRecord = { id: "s1", mobileNavItems: saved, ...settings };
  const profile = { id: "p1", name: "Ana", storeId: "s1", role, permissions: [] };
  // Rows that name no role run as "master", and therefore as an administrator.
  const isMatrixAdmin = role === "master";
  const flags = getAccessFlags({ store, profile, isMatrixAdmin, hasInventoryRows: true, isOnline: true });
  // Every count starts at 0, so a row names only the ones it is about, and a dot can come from
  // nothing else.
  const nothing = { orders: 0, customOrders: 0, dueCredits: 0, adminRequests: 0, buyersInbox: 0, lowStockProducts: 0 };
  const input = { flags, store, profile, pending: { ...nothing, ...pending }, translate: (spanish: string) => spanish };
  const pages = listBottomBarPages(input);
  const ids = chooseBottomBarIds(
    pages.map(({ id }) => id),
    input,
  );
  // The chosen ids carry no dots, so each is looked up again among the listed pages.
  const shown = ids.map((id) => (pages.find((page) => page.id === id)?.hasPendingDot ? `${id}*` : id));
  expect(shown.join(" ")).toBe(shows);
});
