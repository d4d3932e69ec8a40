/*
 * Turns a buyer's push notices for one order on and off, with orderNotices in the checkout store
 * as the shared state. The permission step stores the device there before an order has to exist;
 * subscribing then links that device to the order, and disabling unlinks it. Without a stored
 * device the last two return without a request, so the permission has to come first. Failed
 * requests end up as a state and a message in the store instead of being thrown.
 */
import { type Checkout, NO_NOTICES, type OrderNotices } from "../checkoutState";

/** Identifies an order, and proves that it is the buyer's. */
interface OrderAccess {
  sessionId: string;
  accessToken: string;
}

/** Loads the code in advance, because browsers only ask for the permission right after a tap. */
export const loadPermission = () => import("../../../../notifications/permission");

const UNREGISTERED = "El navegador concedió permiso, pero no pudo registrar este dispositivo.";

export async function requestOrderPushPermission({ store, getPage }: Checkout): Promise<void> {
  const { catalogId, restaurantMode } = getPage();
  const show = (orderNotices: OrderNotices) => store.setState({ orderNotices });
  // This check and the next line run before the first await, so a second tap during the request
  // finds the state set and stops here.
  if (store.getState().orderNotices.state === "requesting") return;
  show({ ...NO_NOTICES, state: "requesting" });
  try {
    const { requestDeviceNotificationPermission } = await loadPermission();
    const { ok, message } = await requestDeviceNotificationPermission(`restaurant-order:${catalogId}`);
    if (!ok) {
      return show({ ...NO_NOTICES, state: "error", message: message || "No se activaron las notificaciones." });
    }
    const { getNotificationToken } = await import("../../../../notifications/push/pushToken");
    const { token, deviceId } = await getNotificationToken();
    const only = restaurantMode ? "únicamente a este pedido" : "únicamente a esta orden";
    // The device waits in the store until subscribeToOrder has an order's session and access token
    // to link it to.
    show({ state: "ready", message: `El permiso está listo. Se vinculará ${only}.`, device: { token, deviceId } });
  } catch {
    show({ ...NO_NOTICES, state: "error", message: UNREGISTERED });
  }
}

/** Turns on the notices for a new order. If that fails, the order isn't affected. */
export async function subscribeToOrder({ store, client, getPage }: Checkout, access: OrderAccess): Promise<void> {
  const { device } = store.getState().orderNotices;
  const { catalogId, restaurantMode, restaurantDeliveryQuote } = getPage();
  if (!device || !restaurantDeliveryQuote) return;
  const [subscribed, failed] = restaurantMode
    ? [
        "Te avisaremos cuando cambie el estado de este pedido.",
        "El pedido fue creado, pero no pudimos vincular las notificaciones. Puedes seguirlo manualmente.",
      ]
    : [
        "Te avisaremos cuando cambie el estado de esta orden.",
        "La orden fue creada, pero no pudimos vincular las notificaciones. Puedes seguirla manualmente.",
      ];
  // The second handler turns a rejection into a value, so the caller doesn't see the request fail.
  // Both results keep the device, which disableOrderPushNotices needs.
  const orderNotices = await client.restaurantOrderSubscribeNotifications({ catalogId, ...access, ...device }).then(
    (): OrderNotices => ({ state: "subscribed", message: subscribed, device }),
    (): OrderNotices => ({ state: "error", message: failed, device }),
  );
  store.setState({ orderNotices });
}

export async function disableOrderPushNotices({ store, client, getPage }: Checkout): Promise<void> {
  const { orderNotices, session, accessToken } = store.getState();
  const { device } = orderNotices;
  const { catalogId, restaurantMode } = getPage();
  if (!device || !session || !accessToken) return;
  const request = { catalogId, sessionId: session.id, accessToken, deviceId: device.deviceId };
  const order = restaurantMode ? "este pedido" : "esta orden";
  const changed = await client.restaurantOrderUnsubscribeNotifications(request).then(
    () => ({ state: "disabled", message: `Notificaciones desactivadas para ${order}.` }) as const,
    // Notices still arrive after a failure, so the button stays.
    () => ({ state: "subscribed", message: "No fue posible desactivar los avisos. Intenta de nuevo." }) as const,
  );
  // The spread keeps the device and replaces just the state and the message, so a failed attempt
  // can be repeated; without a device the guard above would return.
  store.setState({ orderNotices: { ...orderNotices, ...changed } });
}
