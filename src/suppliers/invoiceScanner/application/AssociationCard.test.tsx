import { expect, test } from "vitest";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import { find, prepareTestPage } from "../../../ui/controls/testing/testPage";
import { invoiceScannerPanelWording } from "../scannerTexts";
import {
  createTestDraft,
  createTestProduct,
  createTestScannerShell,
  openTestScanner,
} from "../testing/openTestScanner";
import { AssociationCard } from "./AssociationCard";
import { chooseProduct, chooseStockPart } from "./lineAssociation";

const show = prepareTestPage();

/** Returns what the card of a line says that is about this product, or about one of its parts. */
function readCard(product: InventoryProduct, { partId = "", cost = 0 } = {}): string {
  const scanner = openTestScanner(createTestScannerShell());
  const [line] = createTestDraft().lines;
  if (!line) throw new Error("The draft has no line.");
  const mapping = { lineId: line.id, ...chooseProduct(product.id), ...chooseStockPart(product, partId) };
  scanner.store.setState({ mappings: [mapping as never] });
  show(
    <AssociationCard
      scanner={scanner}
      line={line}
      index={0}
      products={[product]}
      direction="inbound"
      cost={cost}
      texts={invoiceScannerPanelWording(false)}
      restaurantMode={false}
    />,
  );
  return find("article").textContent ?? "";
}

test.each([
  {
    what: "weighed, whose invoice may count in kilograms",
    product: { weightPricingUnit: "lb500" },
    says: "Entran 2 lb.",
  },
  { what: "counted", product: { weightPricingEnabled: false }, says: undefined },
])("of what is $what, the card says: $says", ({ product, says }) => {
  const rice = createTestProduct({ weightPricingEnabled: true, ...product });
  expect(readCard(rice).match(/Entran .*?\./)?.[0]).toBe(says);
});

test.each([
  { what: "a component, which has no price", partId: "kilos", cost: 118_000, isAsked: true },
  { what: "a component, on an invoice of the store's own", partId: "kilos", cost: 0, isAsked: false },
  { what: "what is sold for more", partId: "", cost: 2_000, isAsked: false },
])("whether the card asks for the units in a package: $isAsked for $what", ({ partId, cost, isAsked }) => {
  const group = { componentGroup: true, componentItems: [{ id: "kilos", name: "Kilos", stock: 8 }] };
  const card = readCard(createTestProduct(partId ? group : {}), { partId, cost });
  expect(card.includes("¿Cuántas unidades trae?")).toBe(isAsked);
  expect(card.includes("En total 2, a $\u00a0118.000.")).toBe(isAsked);
});
