/*
 * Renders a single row of the inbox for an owner or a cashier, and checks its text and its
 * buttons. The helper mounts the row in a store and shell of its own and returns the page's text,
 * so most tests give it an order and compare words. That text joins neighbouring elements without
 * a space, which is why some expected strings run together.
 */
import { expect, test, vi } from "vitest";
import type { TeamProfile } from "../../core/rules/profiles";
import type { StoreRow } from "../../core/rules/storeRow";
import { click, findButton, prepareTestPage } from "../../ui/controls/testing/testPage";
import { createPosSaleStore } from "../sale/posSaleState";
import { PosSaleProvider } from "../state/PosSaleProvider";
import { createTestShell } from "../testing/posShell";
import { InboxRow } from "./InboxRow";

const show = prepareTestPage();
const owner = { id: "p1", name: "Ana", isOwner: true } as TeamProfile;
/**
 * The cast lets a profile carry just the fields that matter here: this one may handle orders but
 * isn't an owner.
 */
const cashier = { id: "p2", name: "Caja 1", role: "cashier", permissions: ["orders"] } as unknown as TeamProfile;

/**
 * The id is "o1" unless the order brings its own. The text is that of the moment of opening; after
 * a click it has to be read from the page again.
 */
function open(order: Partial<StoreRow>, selectedProfile: TeamProfile, inventoryEnabled = true): string {
  const row = { nowMs: 0, isHighlighted: false, rowCount: 1, confirmingId: "", onConfirm: vi.fn(), onDelete: vi.fn() };
  show(
    <PosSaleProvider
      sale={createPosSaleStore()}
      shell={createTestShell({ settings: { selectedProfile, inventoryEnabled } })}
    >
      <InboxRow order={{ id: "o1", ...order }} {...row} />
    </PosSaleProvider>,
  );
  return document.body.textContent ?? "";
}

const transfer = {
  source: "catalog_payment_transfer",
  paymentStatus: "awaiting_manual_transfer",
  catalogPayment: { sessionId: "t1" },
};

test.each([
  { who: owner, isAsked: false },
  { who: cashier, isAsked: true },
])("whether a transfer has come, $who.name decides, or is told whom to ask: $isAsked", ({ who, isAsked }) => {
  expect(open(transfer, who).includes("Pide a un administrador")).toBe(isAsked);
  // For a cashier both buttons are still there but disabled. Editing stays open to either, since
  // it doesn't decide whether the money came.
  expect(["Confirmar pago", "Rechazar"].map((name) => findButton(name).disabled)).toEqual([isAsked, isAsked]);
  expect(findButton("Editar").disabled).toBe(false);
});

test.each([
  { what: "an order is known by its number", order: { orderNumber: "CAT-1" }, number: "#CAT-1" },
  { what: "an older one by its id", order: {}, number: "#o1" },
  { what: "a form by whom it is from", order: { publicFormId: "f1", customerSnapshot: { name: "Eva" } }, number: "" },
])("$what", ({ order, number }) => {
  // Stops at the first digit, because the text of the next element may follow directly: "#CAT-1"
  // is taken whole and nothing after it. A form has no number, so the missing match becomes an
  // empty string.
  expect(open(order, owner).match(/#[\w-]+?\d/)?.[0] ?? "").toBe(number);
});

test("whoever packs reads who comes for their order, where the buyer has said so", () => {
  // Both orders are for pickup, but the second has no catalog payment, so the row mustn't present
  // the pickup as the buyer's own word.
  const texts = [{ catalogPayment: { sessionId: "t1" } }, {}].map((payment) =>
    open({ ...payment, deliveryMode: "pickup" }, owner),
  );
  expect(texts.map((text) => text.includes("Recoge en la tienda"))).toEqual([true, false]);
});

test("a store without an inventory reads what it needs to charge an order, and has no buttons for it", () => {
  const text = open({}, owner, false);
  expect(text).toContain("Activa Inventario para cobrar este pedido.");
  expect(text).not.toMatch(/Cargar a caja|Editar/);
  // Deleting has to remain, or such a store couldn't get rid of the order.
  findButton("Eliminar");
});

test("an order that holds no stock says so", () => {
  // With no state at all nothing is known about the stock, so only "released" may bring the
  // warning.
  const labels = ["reserved", "released", undefined].map((inventoryReservationState) =>
    open({ inventoryReservationState }, owner).includes("Sin stock reservado"),
  );
  expect(labels).toEqual([false, true, false]);
});

test("of a long order the first lines show, by size, and the others when they are asked for", () => {
  const items = Array.from({ length: 60 }, (_, place) => ({ name: "Camisa", variantName: `T${place + 1}`, price: 1 }));
  const text = open({ items }, owner);
  // Ten lines show at first, so T10 is the last and T11 is missing; the button offers the other 60
  // - 10 = 50. The "$" right after T10 begins the line's amount.
  expect([text.includes("1x Camisa - T10$"), text.includes("Camisa - T11")]).toEqual([true, false]);
  click(findButton("Ver 50 más"));
  expect(document.body.textContent).toContain("1x Camisa - T60");
});

test("who packs an order reads what its buyer wants added to a product", () => {
  // The second addition has neither id nor price and still has to be listed, since whoever packs
  // needs its name.
  const addonsSelected = [{ id: "vela", name: "Vela", price: 1_500 }, { name: "Mensaje" }];
  const text = open({ items: [{ name: "Torta", variantName: "Entera", price: 1, addonsSelected }] }, owner);
  expect(text).toContain("1x Torta - EnteraVela, Mensaje$");
});
