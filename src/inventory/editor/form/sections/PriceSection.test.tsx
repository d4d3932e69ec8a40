import { expect, test } from "vitest";
import type { InventoryProduct } from "../../../../goods/model/productRecord";
import { prepareTestPage } from "../../../../ui/controls/testing/testPage";
import { blankProductForm } from "../../productForm";
import { PriceSection } from "./PriceSection";

const show = prepareTestPage();
const cement: InventoryProduct = { id: "cement", name: "Cemento", stock: 60, cost: 28_000, price: 32_000 };

test.each([
  { what: "come in dearer", lot: { remaining: 20, cost: 33_201 }, isTold: true },
  { what: "come in cheaper", lot: { remaining: 20, cost: 27_000 }, isTold: false },
  { what: "been dearer, and are sold", lot: { remaining: 0, cost: 33_201 }, isTold: false },
  { what: "a cost that is being corrected", lot: { remaining: 0 }, cost: "24000", isTold: false },
])(
  "whoever sets a price reads what the dearest units have cost: some have $what",
  ({ lot, cost = "28000", isTold }) => {
    const opened = { ...cement, stockLots: [{ id: "new", variantId: "", quantity: 20, ...lot }] };
    const form = { ...blankProductForm, cost, price: "32000" };
    show(<PriceSection form={form} change={() => {}} priceLabel="Venta" opened={opened} />);
    const told = /Las unidades más caras.*\./.exec(document.body.textContent ?? "")?.[0];
    expect(told).toBe(isTold ? "Las unidades más caras costaron $\u00a033.201." : undefined);
  },
);
