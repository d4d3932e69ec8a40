/*
 * Opens the cancellation dialog for orders in many states and checks what it tells the person,
 * what it proposes and when it closes. Most cases read the text of the dialog's body, since the
 * warnings depend on the order, its sale, its credit, its guide and the profile. The helper `open`
 * hands the dialog a bare entry and puts the full record in the shop's data, so what is read must
 * come from the current record. Nothing is mocked but the callbacks, so pressing the button runs
 * the real cancellation.
 */
import { act } from "react";
import { expect, test, vi } from "vitest";
import type { StoreRow } from "../../core/rules/storeRow";
import type { PosData, PosSettings } from "../../pos/sale/posShell";
import { createTestShell } from "../../pos/testing/posShell";
import { click, find, findButton, prepareTestPage } from "../../ui/controls/testing/testPage";
import { OrderRow } from "../list/orderRow";
import { CancelOrderDialog } from "./CancelOrderDialog";

const show = prepareTestPage();

/**
 * The asynchronous `act` lets the cancellation settle and React render its result before the next
 * expectation runs.
 */
const cancel = () => act(async () => findButton("Anular").click());

/**
 * Passing one of these puts the shop online; without it `open` builds a shop that has no network.
 */
interface OnlineShop {
  data: Partial<PosData>;
  settings: Partial<PosSettings>;
}

/** Opened for an order that has become another one since. */
function open(current: StoreRow, layaways: StoreRow[] = [], allSales: StoreRow[] = [], online?: OnlineShop) {
  const onClose = vi.fn();
  const showNotification = vi.fn();
  const data = { orders: [current], layaways, allSales, ...online?.data };
  const { settings, ...shell } = createTestShell({
    data,
    settings: { isOnline: online !== undefined, ...online?.settings },
    actions: { showNotification },
  });
  // Set after the caller's settings, so each case has drawers in use and books closed at the turn
  // of 2026 to 2027. An order of 20 December 2026 falls in the closed year, one of 2 January 2027
  // doesn't.
  const closed = { ...shell, settings: { ...settings, cashierMode: true, financesClosedAt: "2027-01-01T05:00:00Z" } };
  show(
    <CancelOrderDialog
      entry={new OrderRow("order", { id: "o", saleId: current.saleId }).entry}
      shell={closed}
      onClose={onClose}
    />,
  );
  return { onClose, showNotification };
}

// The entry has no guide, the current record has number 77, and the dialog must warn about it.
// Cancelling without a reason then shows an error and leaves the dialog open.
test("what is wrong leaves the dialog open, and a guide that was made meanwhile asks to be read about", async () => {
  const { onClose, showNotification } = open({ id: "o", shipping: { envios99: { guideNumber: "77" } } });
  expect(find("[data-quorvi-modal-body]").textContent).toContain("Guía 99Envios asociada");
  await cancel();
  expect(showNotification).toHaveBeenCalledWith("La anulacion necesita justificacion.", "error");
  expect(onClose).not.toHaveBeenCalled();
  click(findButton("Cancelar"));
  expect(onClose).toHaveBeenCalledOnce();
});

// Work that went to production and back to `created` counts as begun, although its last step is
// the same as that of untouched work. The box is therefore preset from the whole history, not from
// the present status.
test.each([
  { steps: ["created"], isPreset: true },
  { steps: ["created", "production", "created"], isPreset: false },
])("of work with the steps $steps, the supplies are taken for unused: $isPreset", ({ steps, isPreset }) => {
  const items = [{ id: "cake", name: "Torta", quantity: 1, madeToOrder: true, componentStockEnabled: true }];
  const statusHistory = steps.map((statusId) => ({ statusId }));
  open({ id: "o", items, customOrder: { enabled: true, statusHistory }, paymentStatus: "paid", total: 50_000 });
  expect(find<HTMLInputElement>("input[type=checkbox]").checked).toBe(isPreset);
  expect(find("[data-quorvi-modal-body]").textContent).toContain("anótala con «Ingresar» en Finanzas.");
});

// A guide that was merely created can still go unused, so no loss is mentioned. Once the parcel is
// in transit the guide's price is lost, and this profile, which isn't offered the price field, is
// told to have it noted.
test.each([
  { status: "guide_created", isSent: false },
  { status: "in_transit", isSent: true },
])("whoever cancels a parcel that was sent reads what becomes of its guide's price: $isSent", ({ status, isSent }) => {
  open({ id: "o", shipping: { envios99: { guideNumber: "77", status } } });
  const text = find("[data-quorvi-modal-body]").textContent;
  expect(text?.includes("El paquete ya salió. Si su guía no se puede anular, pide que anoten")).toBe(isSent);
});

test("who keeps the books sees what the guide of a sent parcel has cost, and may say that nobody charged it", () => {
  const selectedProfile = { id: "ana", storeId: "s", name: "Ana", role: "master", isOwner: true } as const;
  const shipping = { providerAmount: 9_500, envios99: { guideNumber: "77", status: "in_transit" } };
  // The last argument puts the shop online and makes its profile the owner, which brings up the
  // price field in place of the advice to ask somebody else.
  open({ id: "o", shipping }, [], [], { data: {}, settings: { selectedProfile } });
  const findField = (text: string) =>
    [...document.querySelectorAll("label")].find(({ textContent }) => textContent?.includes(text));
  // The field starts with the order's `providerAmount`: 9500 is shown as `9.500`, with a dot for
  // the thousands.
  expect(document.querySelector<HTMLInputElement>("input[type=text]")?.value).toBe("9.500");
  click(findField("La transportadora cobró esta guía") as HTMLElement);
  // With the box for the charge unticked there is no price to enter, so that field has to go.
  expect(findField("Precio de la guía")).toBeUndefined();
});

test("whoever cancels a delivered parcel says whether its carrier has the money, and reads what else is to be done", () => {
  const items = [{ id: "soap", productId: "soap", name: "Jabón", quantity: 1 }];
  const shipping = { enabled: true, envios99: { guideNumber: "77", AplicaContrapago: true } };
  // Delivered and paid on delivery, so the dialog must ask who has the money. Until the box is
  // ticked, the guide's price counts as a loss that somebody has to note.
  open({ id: "o", status: "delivered", paymentMethod: "Contra entrega", items, shipping });
  const read = () => find("[data-quorvi-modal-body]").textContent;
  expect(read()).toContain("Si se perdió, descuenta sus productos en Inventario.");
  expect(read()).not.toContain("Anota en Finanzas el dinero");
  expect(read()).toContain("anoten en Finanzas lo que costó");
  const tick = [...document.querySelectorAll("label")].find(({ textContent }) => textContent?.includes("ya cobró"));
  click(tick as HTMLElement);
  expect(read()).toContain("Anota en Finanzas el dinero que le devuelvas al comprador.");
  // The carrier has taken the guide's price out of that money.
  expect(read()).not.toContain("anoten en Finanzas lo que costó");
});

const paidByEva = { id: "o", customerName: "Eva Ruiz", total: 104_310 };
/**
 * The order still says 30,000 was paid. The case that uses it has a credit record with 50,000, and
 * the dialog must show the latter.
 */
const onCredit = { ...paidByEva, paymentMethod: "Fiado", layawayId: "f", layawayPaidAmount: 30_000 };

// The patterns use `\s` after the currency sign because it also matches a non-breaking space. The
// negative lookaheads prove that a sentence is absent: `(?! Si sale)` that a card refund brings no
// talk of a drawer, and `^(?!.*ya pagó)` that an unpaid order mentions no money at all.
test.each<{ what: string; order: StoreRow; layaways?: StoreRow[]; says: RegExp }>([
  {
    what: "paid by a transfer that was confirmed",
    order: { ...paidByEva, paymentStatus: "paid", saleId: "v", catalogPayment: { provider: "transfer" } },
    says: /Eva Ruiz ya pagó \$\s104\.310\./,
  },
  {
    what: "of a year that is closed",
    order: { ...paidByEva, paymentMethod: "Efectivo", paymentStatus: "paid", createdAt: "2026-12-20T15:00:00Z" },
    says: /ya pagó.*El año de este pedido ya está cerrado: anota la devolución en Finanzas\. Si sale de una caja, su cierre/,
  },
  {
    what: "of a year that is closed, by card",
    order: { ...paidByEva, paymentMethod: "Tarjeta", paymentStatus: "paid", createdAt: "2026-12-20T15:00:00Z" },
    says: /anota la devolución en Finanzas\.(?! Si sale)/,
  },
  {
    what: "of the new year",
    order: { ...paidByEva, paymentMethod: "Efectivo", paymentStatus: "paid", createdAt: "2027-01-02T15:00:00Z" },
    says: /ya pagó(?!.*ya está cerrado)/,
  },
  {
    what: "on store credit, as its payments say by now",
    order: onCredit,
    layaways: [{ id: "f", orderId: "o", total: 104_310, paidAmount: 50_000 }],
    says: /ya pagó \$\s50\.000\./,
  },
  {
    what: "being made, with an advance",
    order: { ...paidByEva, paymentStatus: "partial", madeToOrderDownPayment: { enabled: true, amount: 20_000 } },
    says: /ya pagó \$\s20\.000\./,
  },
  {
    what: "to be paid at the door",
    order: { ...paidByEva, paymentMethod: "Contra entrega", paymentStatus: "pending_delivery", saleId: "" },
    says: /^(?!.*ya pagó)/,
  },
  {
    what: "from the marketplace",
    order: { ...paidByEva, paymentStatus: "paid", marketplace: { provider: "mercadolibre" } },
    says: /Cancela también la venta en Mercado Libre/,
  },
])("whoever cancels an order $what reads what has to be given back", ({ order, layaways, says }) => {
  open(order, layaways);
  expect(find("[data-quorvi-modal-body]").textContent).toMatch(says);
});

// Seller and open turn are Eva's in both cases, so only the permissions of whoever cancels decide
// whether a turn can take note of the refund.
test.each([
  { who: "an administrator", permissions: ["profiles_manage"], isTold: true },
  { who: "who changes no turns", permissions: ["orders_cancel"], isTold: false },
])("the open drawer of a closed year's cash is told by $who: $isTold", ({ permissions, isTold }) => {
  const soldAt = "2026-12-20T15:00:00Z";
  const sold = { saleId: "v", clientMutationId: "v", profileId: "eva", date: soldAt, createdAt: soldAt };
  const order = { ...paidByEva, ...sold, paymentMethod: "Efectivo", paymentStatus: "paid" };
  const selectedProfile = { id: "ana", storeId: "store", name: "Ana", role: "sales" as const, permissions };
  const turn = { id: "t", storeId: "store", profileId: "eva", status: "open" };
  open(order, [], [], { settings: { selectedProfile }, data: { shifts: [turn] } });
  const text = find("[data-quorvi-modal-body]").textContent;
  // The warning is the reverse of `isTold`: it appears when no turn is told of the refund and its
  // count would come out short.
  expect(text?.includes("su cierre la mostrará como faltante")).toBe(!isTold);
});

// The sale was made in Eva's turn, and both she and Ana have one open. The administrator is
// offered the drawer of the sale, a colleague her own.
test.each([
  { who: "an administrator", role: "master" as const, proposed: "De la caja de Eva" },
  { who: "a colleague", role: "sales" as const, proposed: "De la caja de Ana" },
])("the money for what Eva sold comes '$proposed' unless $who says otherwise", ({ role, proposed }) => {
  const selectedProfile = { id: "ana", storeId: "store", name: "Ana", role };
  const shifts = ["eva", "ana"].map((profileId) => {
    const profileName = profileId === "eva" ? "Eva" : "Ana";
    return { id: `of-${profileId}`, storeId: "store", status: "open", profileId, profileName };
  });
  const sale = { id: "v", total: 200_000, paymentMethod: "Efectivo", shiftId: "of-eva" };
  open({ id: "o", saleId: "v" }, [], [sale], { settings: { selectedProfile }, data: { shifts } });
  expect(find("[data-quorvi-modal-body]").textContent).toContain(proposed);
});

// Here `cancelOrder` answers `true` although nothing was cancelled. No reason was typed either, so
// this check comes before the one for the reason.
test("an order whose delivery has yet to reach the cloud closes it", async () => {
  const { onClose } = open({ id: "o", localFirst: { pendingSync: true, operation: "delivery", status: "pending" } });
  await cancel();
  expect(onClose).toHaveBeenCalledOnce();
});

// The order claims 5,000 and its sale brought in 200,000. The larger amount is shown, so the buyer
// isn't given too little.
test("whoever cancels an order reads what its sale has brought in, though the order says less", () => {
  const sale = { id: "v", total: 200_000, paymentMethod: "Efectivo" };
  open({ id: "o", saleId: "v", total: 5_000 }, [], [sale]);
  expect(find("[data-quorvi-modal-body]").textContent).toContain("200.000. Devuélvele");
});
