import { isDeviceOnline } from "../../core/native/deviceNetwork";
import type { Fields } from "../../core/rules/cloudValues";
import type { StoreRow } from "../../core/rules/storeRow";
import { withTimeout } from "../../core/runtime/timeLimits";
import { isLocalFirstPending } from "../../local-first/recordStamps";
import { listOrderCustomerIds } from "../../shipping/quotes/orderCustomer";
import type { ShippingDesk, ShippingShell } from "./shippingDesk";

const LIMIT_MS = 30_000;
const UNSENT_ORDER = "El pedido todavía no se ha sincronizado. Espera un momento y vuelve a intentarlo.";
const UNSENT_CUSTOMER =
  "Los datos del cliente todavía no se han sincronizado. Espera un momento y vuelve a intentarlo.";

/** A sale is written on the device first: until the cloud has its order too, nobody there can add to it. */
export function isOrderOnItsWay({ actions }: ShippingShell, orderId: string): boolean {
  const order: Fields | undefined = actions.findOrder(orderId);
  return order !== undefined && isLocalFirstPending(order);
}

export async function waitForOrderInCloud(desk: ShippingDesk, orderId: string): Promise<void> {
  await desk.shell.getState().actions.onRecordNeededInCloud("orders", { id: orderId });
  return waitForCloud(desk, (shell) => isOrderOnItsWay(shell, orderId), UNSENT_ORDER);
}

/** A customer's correction is written on the device first, too. The cloud would send the parcel to the former address. */
export function waitForCustomerInCloud(desk: ShippingDesk, order: StoreRow): Promise<void> {
  const ids = listOrderCustomerIds(order);
  const isOnItsWay = ({ data }: ShippingShell) =>
    data.customers.some((customer) => isLocalFirstPending(customer) && ids.includes(customer.id));
  return waitForCloud(desk, isOnItsWay, UNSENT_CUSTOMER);
}

async function waitForCloud(
  { shell }: ShippingDesk,
  isOnItsWay: (shell: ShippingShell) => boolean,
  message: string,
): Promise<void> {
  if (!isOnItsWay(shell.getState())) return;
  if (!isDeviceOnline()) throw new Error(message);

  let stopWatching = () => {};
  const arrival = new Promise<void>((resolve) => {
    stopWatching = shell.subscribe((changed) => {
      if (!isOnItsWay(changed)) resolve();
    });
  });
  try {
    await withTimeout(arrival, LIMIT_MS, message);
  } catch (error) {
    // Once the person has left the page, nothing reports an arrival.
    if (isOnItsWay(shell.getState())) throw error;
  } finally {
    stopWatching();
  }
}
