/*
 * Checks what the till says when its list is empty, for each state of the products on the device.
 * Each row sets up a sale store and a shell, then renders ProductPanel and ProductSearchSheet in
 * turn over the same stores and reads the page's text. The point is that an inventory is called
 * empty only once its products are known to be whole.
 */
import { expect, test } from "vitest";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import type { ListCompleteness } from "../../ui/EmptyList";
import { createPosSaleStore } from "../sale/posSaleState";
import { PosSaleProvider } from "../state/PosSaleProvider";
import { createTestShell } from "../testing/posShell";
import { ProductPanel } from "./ProductPanel";
import { ProductSearchSheet } from "./ProductSearchSheet";

// The test page's browser knows no widths.
window.matchMedia = () => Object.assign(new EventTarget(), { matches: false }) as MediaQueryList;
window.ResizeObserver = class {
  observe() {}
  unobserve() {}
  disconnect() {}
};

const show = prepareTestPage();
const EMPTY = "Inventario Vacío";
/**
 * In stock for the rows that search. "Arroz" doesn't match "leche", so the result is empty while
 * the inventory isn't.
 */
const rice = { id: "rice", name: "Arroz", price: 2_600, stock: 5 };

test.each<{ productsOnDevice: ListCompleteness; search?: string; says: string; panelSays?: string }>([
  { productsOnDevice: "arriving", says: "Cargando productos..." },
  { productsOnDevice: "arriving", search: "leche", says: "Cargando productos..." },
  { productsOnDevice: "partial", says: "en cuanto haya conexión a internet" },
  { productsOnDevice: "whole", says: EMPTY, panelSays: "" },
  { productsOnDevice: "whole", search: "leche", says: "No hay productos con esa búsqueda.", panelSays: "" },
])("with its products $productsOnDevice, the till says '$says' when '$search' finds none", (given) => {
  // Where a row gives no panelSays, the panel has to say the same as the sheet.
  const { productsOnDevice, search = "", says, panelSays = says } = given;
  const sale = createPosSaleStore();
  sale.setState({ productSearch: search, isProductSearchOpen: true });
  const shell = createTestShell({ data: { productsOnDevice, activeInventory: search ? [rice] : [] } });
  const read = (surface: React.ReactNode) => {
    show(
      <PosSaleProvider sale={sale} shell={shell}>
        {surface}
      </PosSaleProvider>,
    );
    // Reads the whole body, so the text is found wherever in the page a modal is mounted.
    return document.body.textContent;
  };
  expect(read(<ProductPanel />)).toContain(panelSays);
  const sheet = read(<ProductSearchSheet />);
  expect(sheet).toContain(says);
  if (says !== EMPTY) expect(sheet).not.toContain(EMPTY);
});
