import { describeFailure } from "../../core/backend/refusals";
import { generateShortId } from "../../core/rules/codes";
import { formatMoney } from "../../core/rules/money";
import { sumPrices } from "../../core/rules/recordAmounts";
import { isWeightPricedProduct } from "../../goods/stock/productWeightPricing";
import type { CartLine } from "../../sales/records/cartLine";
import { MOST_OF_A_DISH } from "../../sales/records/restaurantOrder";
import { getCartLineKey } from "../cart/cartLines";
import { clearPosCart } from "../cart/clearPosCart";
import { leaveOutSold } from "../commit/onDevice/soldCart";
import type { PosSaleState, PosStores } from "../sale/posSaleState";
import { dropSentCart } from "../savedCarts/deleteSavedCart";
import type { StaffTable, TicketOutcome, WaiterTicket } from "./tableService";

/**
 * A cart is one ticket from its first dish on: its key comes from the cart's mark, which the draft keeps. Sent again after a reload, on
 * this device or in another window, it is the same ticket.
 */
function buildTicket(sale: PosSaleState, table: StaffTable, guestCount: number): WaiterTicket {
  return {
    idempotencyKey: `waiter-${sale.identity?.mark ?? generateShortId()}`,
    takenAt: new Date().toISOString(),
    tableId: table.id,
    tableLabel: table.name,
    accountId: table.accountId,
    guestCount: Math.max(1, Math.round(guestCount) || 1),
    orderNote: sale.orderNote,
    items: sale.cart.map((line) => ({
      cartKey: getCartLineKey(line),
      name: line.name,
      productId: line.productId || line.id,
      variantId: line.variantId ?? "",
      addonIds: line.addonIds ?? [],
      quantity: line.quantity,
      note: line.notes ?? "",
      seatLabel: line.seatLabel ?? "",
    })),
    shownTotal: sumPrices(sale.cart),
  };
}

/** Finds what a ticket can't express. The kitchen would cook it differently from what was ordered. */
function findFault(cart: readonly CartLine[]): string {
  const weighed = cart.find(isWeightPricedProduct);
  if (weighed) return `${weighed.name} se vende por peso: regístralo como cobro inmediato.`;
  const special = cart.find(({ customOptions = [] }) => customOptions.length > 0);
  if (special) {
    return `Una comanda no lleva indicaciones con precio: agrega ${special.name} sin ellas y escríbelas en su nota.`;
  }
  const many = cart.find(({ quantity }) => quantity > MOST_OF_A_DISH);
  return many ? `Una comanda lleva hasta ${MOST_OF_A_DISH} de cada plato. Envía ${many.name} en dos comandas.` : "";
}

/**
 * Sends the cart to the kitchen. While nobody knows whether a ticket has arrived it stays as it was sent, and goes first: what was added
 * since would be lost under its key.
 *
 *   cart ──> sent ──┬──> in the kitchen ─────────> the cart is empty
 *              │    ├──> refused ────────────────> the cart stays, to be changed
 *              │    └──> no answer: in the outbox, which sends it again
 *              └──> reload: in the outbox as well
 */
export async function sendTicket(stores: PosStores, table: StaffTable, guestCount: number): Promise<void> {
  const { sale, shell } = stores;
  const { isProcessing, cart, sentTicket } = sale.getState();
  const { showNotification, tableService } = shell.getState().actions;
  if (isProcessing || cart.length === 0) return;
  const fault = findFault(cart);
  if (fault) {
    showNotification(fault, "error");
    return;
  }
  const ticket = sentTicket ?? buildTicket(sale.getState(), table, guestCount);
  sale.setState({ isProcessing: true, sentTicket: ticket });
  try {
    const outcome = await tableService.sendTicket(ticket);
    if (outcome.kind === "refused") sale.setState({ sentTicket: null });
    else endTicket(stores, ticket);
    showNotification(describeOutcome(outcome, ticket), outcome.kind === "refused" ? "error" : "success");
  } catch (error) {
    showNotification(describeFailure(error, NOT_SENT), "error");
  } finally {
    sale.setState({ isProcessing: false });
  }
}

const NOT_SENT = "No fue posible enviar la comanda a caja y cocina.";

function describeOutcome(outcome: TicketOutcome, { shownTotal }: WaiterTicket): string {
  if (outcome.kind === "refused") return outcome.reason || NOT_SENT;
  if (outcome.kind === "kept") {
    return outcome.wasTried
      ? "La conexión falló; la comanda quedó protegida en la cola local."
      : "Comanda guardada en este dispositivo. Se enviará una sola vez al recuperar conexión.";
  }
  const { orderNumber, queuedInRound, readyCount, joinedCount, total } = outcome;
  if (queuedInRound) {
    return `Tu elección quedó lista en la ronda (${readyCount}/${joinedCount}). La comanda se creará cuando todos finalicen.`;
  }
  // The waiter may have told the guests what it costs.
  const isOther = total !== undefined && shownTotal !== undefined && total !== shownTotal;
  const news = isOther ? ` Cambiaron los precios: suma ${formatMoney(total)}.` : "";
  return `Comanda ${orderNumber} enviada a caja y cocina.${news}`;
}

/** The page was closed before the answer came: the device sees to it, and the next ticket can begin. */
export async function keepUnansweredTicket(stores: PosStores): Promise<void> {
  const { isProcessing, sentTicket } = stores.sale.getState();
  if (!sentTicket || isProcessing) return;
  const { showNotification, tableService } = stores.shell.getState().actions;
  try {
    await tableService.keepTicket(sentTicket);
  } catch {
    // The ticket stays in the cart, and is sent first the next time.
    return;
  }
  endTicket(stores, sentTicket);
  showNotification(`La comanda de ${sentTicket.tableLabel} quedó protegida en la cola local: llegará una sola vez.`);
}

/** Takes away what the ticket holds. Anything else was added while its answer was missing, and is a ticket of its own. */
function endTicket(stores: PosStores, ticket: WaiterTicket): void {
  const { cart, ...loaded } = stores.sale.getState();
  void dropSentCart(stores, loaded);
  const sent = ticket.items.map(({ cartKey, quantity }) => ({ id: cartKey, quantity }));
  clearPosCart(stores, { cart: leaveOutSold(cart, sent), serviceTableId: "" });
}
