import type { PosStores } from "../sale/posSaleState";
import type { CartShippingQuoteState } from "./cartQuoteState";
import { storeCartQuote } from "./storedCartQuote";

/** The open quote. Undefined if nothing can begin there, because the window is closed or carriers are being asked. */
export function getIdleCartQuote({ sale }: PosStores): CartShippingQuoteState | undefined {
  const { cartQuote } = sale.getState();
  return cartQuote && !cartQuote.isBusy ? cartQuote : undefined;
}

/** Shows a change and keeps it on the device. An answer for a window that was closed meanwhile changes nothing. */
export function changeCartQuote(
  { sale, shell }: PosStores,
  { order }: CartShippingQuoteState,
  changes: Partial<CartShippingQuoteState>,
): void {
  const { cartQuote } = sale.getState();
  if (cartQuote?.order !== order) return;
  const changed = { ...cartQuote, ...changes };
  sale.setState({ cartQuote: changed });
  storeCartQuote(shell.getState().settings.activeStoreId, changed);
}

/** Shows why a quote isn't possible. On a phone, the panel's own message may be out of sight. */
export function refuseCartQuote(stores: PosStores, quote: CartShippingQuoteState, errorMessage: string): void {
  changeCartQuote(stores, quote, { errorMessage });
  stores.shell.getState().actions.showNotification(errorMessage, "error");
}

interface CartQuoteTask {
  /** The message for a failure that has none of its own. */
  failure: string;
  /** What the window shows meanwhile. */
  shown?: Partial<CartShippingQuoteState>;
  /** Asks the carriers, and gives back what that changes. */
  run(): Promise<Partial<CartShippingQuoteState>>;
}

/** The window can't be closed until the carriers have answered. */
export async function runCartQuoteTask(
  stores: PosStores,
  quote: CartShippingQuoteState,
  { failure, shown, run }: CartQuoteTask,
): Promise<void> {
  changeCartQuote(stores, quote, { ...shown, isBusy: true });
  try {
    changeCartQuote(stores, quote, await run());
  } catch (error) {
    refuseCartQuote(stores, quote, (error instanceof Error && error.message) || failure);
  } finally {
    changeCartQuote(stores, quote, { isBusy: false, includingQuoteId: "" });
  }
}
