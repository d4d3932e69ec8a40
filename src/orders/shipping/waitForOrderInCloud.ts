import { isDeviceOnline } from "../../core/native/deviceNetwork";
import type { Fields } from "../../core/rules/cloudValues";
import { withTimeout } from "../../core/runtime/timeLimits";
import { isLocalFirstPending } from "../../local-first/recordStamps";
import type { ShippingDesk, ShippingShell } from "./shippingDesk";

const LIMIT_MS = 30_000;
const UNSENT_ORDER = "El pedido todavía no se ha sincronizado. Espera un momento y vuelve a intentarlo.";

/** A sale is written on the device first: until the cloud has its order too, nobody there can add to it. */
export function isOrderOnItsWay({ actions }: ShippingShell, orderId: string): boolean {
  const order: Fields | undefined = actions.findOrder(orderId);
  return order !== undefined && isLocalFirstPending(order);
}

export async function waitForOrderInCloud({ shell }: ShippingDesk, orderId: string): Promise<void> {
  if (!isOrderOnItsWay(shell.getState(), orderId)) return;
  if (!isDeviceOnline()) throw new Error(UNSENT_ORDER);

  let stopWatching = () => {};
  const arrival = new Promise<void>((resolve) => {
    stopWatching = shell.subscribe((changed) => {
      if (!isOrderOnItsWay(changed, orderId)) resolve();
    });
  });
  try {
    await withTimeout(arrival, LIMIT_MS, UNSENT_ORDER);
  } catch (error) {
    // Once the person has left the page, nothing reports the order's arrival.
    if (isOrderOnItsWay(shell.getState(), orderId)) throw error;
  } finally {
    stopWatching();
  }
}
