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
])("whoever sets a price reads what the dearest units have cost: some have $what", ({ lot, isTold }) => {
  const opened = { ...cement, stockLots: [{ id: "new", variantId: "", quantity: 20, ...lot }] };
  const form = { ...blankProductForm, cost: "28000", price: "32000" };
  show(<PriceSection form={form} change={() => {}} priceLabel="Venta" opened={opened} />);
  expect(document.body.textContent).toContain("Utilidad: $\u00a04.000");
  expect(document.body.textContent?.includes("Las unidades más caras costaron $\u00a033.201.")).toBe(isTold);
});
