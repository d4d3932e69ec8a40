/*
 * Checks that the overlay leaves out a disabled layer without renumbering the others.
 */
import { expect, test } from "vitest";
import { find, prepareTestPage } from "../../../ui/controls/testing/testPage";
import { CatalogWatermarkOverlay } from "./CatalogWatermarkOverlay";

const show = prepareTestPage();

test("what is drawn of a mark says which of the store's layers it is", () => {
  // The disabled layer has place 0, so the only one drawn must keep place 1.
  const layers = [{ text: "Borrador", enabled: false }, { text: "El Faro" }];
  show(<CatalogWatermarkOverlay settings={{ enabled: true, layers }} />);
  expect(find('[data-watermark-layer="1"]').textContent).toBe("El Faro");
  expect(document.querySelectorAll("[data-watermark-layer]")).toHaveLength(1);
});
