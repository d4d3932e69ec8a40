/*
 * Renders the note button beside the sale dialogs on one shared store and follows a note from
 * writing to deletion. It runs once for the counter and once for a table; the steps are the same
 * and only the label without a note differs.
 */
import { expect, test, vi } from "vitest";
import { click, find, findButton, insert, prepareTestPage } from "../../../ui/controls/testing/testPage";
import { SaleDialogs } from "../../SaleDialogs";
import { createPosSaleStore } from "../../sale/posSaleState";
import { PosSaleProvider } from "../../state/PosSaleProvider";
import { createTestShell } from "../../testing/posShell";
import { OrderNoteButton } from "./OrderNoteButton";

const show = prepareTestPage();

test.each([
  { serviceMode: "counter", ask: "Nota del pedido" },
  { serviceMode: "table", ask: "Nota de cocina" },
] as const)("a restaurant writes and deletes the note of an order at the $serviceMode with one button", (service) => {
  // Answers every media query with no match, so components that ask for the screen's size get a
  // fixed answer.
  vi.stubGlobal("matchMedia", () => ({ matches: false }));
  const cart = [{ id: "soup", name: "Ajiaco", price: 20_000, cost: 0, quantity: 1 }];
  const sale = createPosSaleStore({ cart, serviceMode: service.serviceMode });
  const selectedProfile = { id: "ana", storeId: "store", name: "Ana", role: "master" } as const;
  const shell = createTestShell({ settings: { restaurantMode: true, tableServiceEnabled: true, selectedProfile } });
  show(
    <PosSaleProvider sale={sale} shell={shell}>
      <OrderNoteButton />
      <SaleDialogs />
    </PosSaleProvider>,
  );
  click(findButton(service.ask));
  insert(find<HTMLTextAreaElement>("textarea"), "Sin sal");
  click(findButton("Guardar"));
  expect(sale.getState().orderNote).toBe("Sin sal");
  // With a note present, one press empties it at once and opens no dialog, so the first label is
  // back afterwards.
  click(findButton("Editar nota"));
  expect(sale.getState()).toMatchObject({ orderNote: "", dialog: null });
  expect(findButton(service.ask)).toBeDefined();
});
