import { act } from "react";
import { expect, test } from "vitest";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import { find, findButton, insert, prepareTestPage } from "../../../ui/controls/testing/testPage";
import { matchInvoiceLinesToInventory } from "../matchProducts";
import { getScannerRights } from "../scannerRights";
import { invoiceScannerPanelWording } from "../scannerTexts";
import {
  createTestDraft,
  createTestProduct,
  createTestScannerShell,
  openTestScanner,
} from "../testing/openTestScanner";
import { AssociationStage } from "./AssociationStage";

const show = prepareTestPage();

function open(product: Partial<InventoryProduct>) {
  const inventory = [createTestProduct(product)];
  const shell = createTestScannerShell({ inventory });
  const scanner = openTestScanner(shell);
  const reviewed = { ...createTestDraft(), sourceId: "source" };
  const mappings = matchInvoiceLinesToInventory(reviewed, inventory);
  const { application } = scanner.store.getState();
  scanner.store.setState({
    reviewed,
    mappings: mappings.map((mapping) => ({ ...mapping, associationConfirmed: true })),
    application: { ...application, supplierId: "granos" },
  });
  const rights = getScannerRights(shell.actorProfile, false);
  show(<AssociationStage scanner={scanner} shell={shell} rights={rights} texts={invoiceScannerPanelWording(false)} />);
}

const findUnits = () => find<HTMLInputElement>("[data-quorvi-field] label input[inputmode]");
function answer(units: string) {
  const field = findUnits();
  act(() => field.select());
  insert(field, units);
}

test("whoever sells at cost is asked for a box's units, and needn't answer", () => {
  open({ price: 2_000 });
  expect(document.body.textContent).toContain("Costó $\u00a02.000, se vende a $\u00a02.000.");
  const units = findUnits();
  expect(units.labels?.[0]?.textContent).toBe("¿Cuántas unidades trae?");
  expect(units.value).toBe("1");
  expect(findButton("Confirmar y aplicar movimiento").disabled).toBe(false);
  answer("24");
  expect(document.body.textContent).toContain("En total 48, a $\u00a083,33.");
});

test("a kilogram of what is sold by the pound can be two, also where a pound is dearer", () => {
  open({ price: 3_000, weightPricingEnabled: true, weightPricingUnit: "lb500" });
  expect(document.body.textContent).toContain("Entran 2 lb.");
  expect(document.body.textContent).not.toContain("Costó");
  answer("2");
  expect(document.body.textContent).toContain("En total 4 lb, a $\u00a01.000.");
  expect(document.body.textContent).not.toContain("Entran");
});
