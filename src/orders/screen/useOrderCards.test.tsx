/*
 * Draws an order's line through useOrderCards with changing inventories: the picture has to appear
 * once the product arrives, and a new stock has to leave the page object untouched.
 */
import { expect, test, vi } from "vitest";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import { CardItems } from "../card/CardItems";
import { useOrderCards } from "./useOrderCards";

const show = prepareTestPage();
const drawn = vi.fn();

/**
 * Kept outside the component so that its fields stay identical between renders, and a changed page
 * can only come from the inventory.
 */
const source = {
  shell: {},
  permissions: {},
  actions: {},
  running: {},
  profiles: [],
  customers: [],
  menuKey: "",
  show() {},
  onMenuOpened() {},
  showNotification() {},
} as unknown as Parameters<typeof useOrderCards>[0];

function Lines({ activeInventory }: { activeInventory: readonly InventoryProduct[] }) {
  const { page } = useOrderCards({ ...source, activeInventory });
  drawn(page);
  return <CardItems items={[{ productId: "tea", name: "Té" }]} findProduct={page.findProduct} />;
}

test("cards get their pictures once the inventory is there, and a sale draws none of them again", () => {
  const tea = { id: "tea", name: "Té", image: "/tea.png", stock: 5 };
  show(<Lines activeInventory={[]} />);
  expect(document.querySelector("img")).toBeNull();
  show(<Lines activeInventory={[tea]} />);
  expect(document.querySelector("img")?.getAttribute("src")).toBe("/tea.png");

  const page = drawn.mock.lastCall?.[0];
  // There is still one product, so the hook keeps the earlier list, with a stock of 5, and returns
  // the same page.
  show(<Lines activeInventory={[{ ...tea, stock: 4 }]} />);
  expect(drawn.mock.lastCall?.[0]).toBe(page);
});
