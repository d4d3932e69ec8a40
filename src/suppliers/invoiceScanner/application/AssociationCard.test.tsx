import { expect, test } from "vitest";
import { find, prepareTestPage } from "../../../ui/controls/testing/testPage";
import { invoiceScannerPanelWording } from "../scannerTexts";
import {
  createTestDraft,
  createTestProduct,
  createTestScannerShell,
  openTestScanner,
} from "../testing/openTestScanner";
import { AssociationCard } from "./AssociationCard";
import { chooseProduct } from "./lineAssociation";

const show = prepareTestPage();

test.each([
  {
    what: "weighed, whose invoice may count in kilograms",
    product: { weightPricingUnit: "lb500" },
    says: "Entran 2 lb.",
  },
  { what: "counted", product: { weightPricingEnabled: false }, says: undefined },
])("of what is $what, the card says: $says", ({ product, says }) => {
  const rice = createTestProduct({ weightPricingEnabled: true, ...product });
  const scanner = openTestScanner(createTestScannerShell());
  const [line] = createTestDraft().lines;
  if (!line) throw new Error("The draft has no line.");
  scanner.store.setState({ mappings: [{ lineId: line.id, ...chooseProduct("rice") } as never] });
  show(
    <AssociationCard
      scanner={scanner}
      line={line}
      index={0}
      products={[rice]}
      direction="inbound"
      cost={0}
      texts={invoiceScannerPanelWording(false)}
      restaurantMode={false}
    />,
  );
  expect(find("article").textContent?.match(/Entran .*?\./)?.[0]).toBe(says);
});
