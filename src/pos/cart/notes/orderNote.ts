import { cutText } from "../../../core/rules/text";
import type { PosSaleState, PosStores } from "../../sale/posSaleState";

export const LONGEST_ORDER_NOTE = 500;
const LONGEST_SUMMARY = 140;

/** The beginning of the note, as long as a menu can show it; empty without one. */
export function summarizeOrderNote({ orderNote }: Pick<PosSaleState, "orderNote">): string {
  return orderNote.trim().slice(0, LONGEST_SUMMARY);
}

/** Deletes the note, or asks for one. */
export function toggleOrderNote(stores: PosStores): void {
  if (summarizeOrderNote(stores.sale.getState())) saveOrderNote(stores, "");
  else stores.sale.setState({ dialog: "order-note" });
}

export function saveOrderNote({ sale, shell }: PosStores, text: string): void {
  const orderNote = cutText(text.trim(), LONGEST_ORDER_NOTE);
  sale.setState({ orderNote, dialog: null });
  const message = orderNote ? "Nota agregada al pedido." : "Nota del pedido eliminada.";
  shell.getState().actions.showNotification(message);
}
