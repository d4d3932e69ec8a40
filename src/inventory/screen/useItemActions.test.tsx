/*
 * Checks which window the stock figure of a product opens. A small component calls the hook and
 * passes the product to onViewStock on a click, with mocks in place of the windows.
 */
import { expect, test, vi } from "vitest";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { click, findButton, prepareTestPage } from "../../ui/controls/testing/testPage";
import { useItemActions } from "./useItemActions";

const show = prepareTestPage();

type ItemActionsInput = Parameters<typeof useItemActions>[0];

function StockFigure({ product, windows }: { product: InventoryProduct; windows: object }) {
  // The cast holds because onViewStock reads only the three functions that the test passes in.
  const { onViewStock } = useItemActions(windows as ItemActionsInput);
  return (
    <button type="button" onClick={() => onViewStock?.(product)}>
      Stock
    </button>
  );
}

// In the third case the product as a whole comes in as components, but "Suelto" has units of its
// own. One such variant is enough to open the lots.
test.each<{ what: string; product: Partial<InventoryProduct>; opens: keyof ItemActionsInput }>([
  { what: "units of its own", product: {}, opens: "openStockLots" },
  { what: "components alone", product: { componentStockEnabled: true }, opens: "openAddStock" },
  {
    what: "components, and a variant with units of its own",
    product: { componentStockEnabled: true, variants: [{ name: "Suelto", stock: 2, componentStockEnabled: false }] },
    opens: "openStockLots",
  },
  { what: "a group's components", product: { inventoryItemType: "component_group" }, opens: "openProduct" },
])("the stock figure of a product with $what leads to $opens", ({ product, opens }) => {
  const windows = { openProduct: vi.fn(), openAddStock: vi.fn(), openStockLots: vi.fn() };
  show(<StockFigure product={{ id: "pan", name: "Pan", ...product }} windows={windows} />);
  click(findButton("Stock"));
  // Collecting all the windows that were opened makes a case fail if a second one opens as well.
  const opened = Object.entries(windows).filter(([, open]) => open.mock.calls.length > 0);
  expect(opened.map(([name]) => name)).toEqual([opens]);
});
