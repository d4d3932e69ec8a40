/*
 * Carries out what people ask for on the screen of carriers: connecting or disconnecting an
 * account, and tracking, labelling or cancelling a parcel. Each request goes through the desk's
 * `run`, which ignores others meanwhile and reports failures. The work can therefore simply throw,
 * and the success message and reload after the failing call are skipped. Disconnecting and
 * cancelling start only from the action of a confirmation dialog.
 */
import { shippingCenterClient } from "../../core/backend/backendClients";
import { toFields } from "../../core/rules/cloudValues";
import { firstText } from "../../core/rules/text";
import type { SettingsSectionProps } from "../../store-settings/settingsSection";
import { openWindowInAdvance } from "../../ui/openInNewWindow";
import type { RecentShipment } from "./recentShipments";
import type { ShippingScope, StoreConnector } from "./storeConnectors";

interface CenterDesk extends Pick<SettingsSectionProps<unknown>, "shipping" | "showNotification" | "setConfirmDialog"> {
  scope: ShippingScope;
  /** Runs one action at a time, identified by `key`. Resolves to false when it failed or didn't run. */
  run: (key: string, work: () => Promise<unknown>) => Promise<boolean>;
  onAccountsChanged: () => unknown;
}

/** Resolves to false when the account wasn't connected. */
export async function connectProvider(
  { scope, run, showNotification, onAccountsChanged }: CenterDesk,
  { id, displayName }: StoreConnector,
  typedKey: string,
): Promise<boolean> {
  const apiKey = typedKey.trim();
  // Checked before `run`, so a key of nothing but spaces causes no request and doesn't occupy the
  // runner.
  if (!apiKey) {
    showNotification("Ingresa la API key entregada por el proveedor.", "error");
    return false;
  }
  return run(`connect:${id}`, async () => {
    await shippingCenterClient.connectProvider(id, { ...scope, credentials: { apiKey } });
    showNotification(`${displayName} quedó conectado.`);
    // Not awaited, so the action ends and the key form closes without waiting for the list.
    void onAccountsChanged();
  });
}

export function askToDisconnectProvider(desk: CenterDesk, { id, displayName }: StoreConnector): void {
  const { scope, run, shipping, showNotification } = desk;
  const disconnect = async () => {
    // This action also informs the other pages that show the account.
    if (id === "99envios") await shipping.onDisconnectEnvios99Account();
    else {
      await shippingCenterClient.disconnectProvider(id, scope);
      showNotification(`${displayName} fue desconectado.`);
    }
    void desk.onAccountsChanged();
  };
  desk.setConfirmDialog({
    title: "Desconectar proveedor",
    msg: `¿Desconectar ${displayName}? Las guías existentes conservarán su historial.`,
    action: () => run(`disconnect:${id}`, disconnect),
  });
}

export type ShipmentAction = "track" | "label" | "cancel";

/** Asks the parcel's carrier for a label, its state or a cancellation. */
export function actOnShipment(
  { scope, run, shipping, showNotification, setConfirmDialog }: CenterDesk,
  action: ShipmentAction,
  { order, shipping: { providerId, shipmentId } }: RecentShipment,
): void {
  // An empty `providerId` stands for 99Envios, but the calls below need an id.
  const provider = providerId || "99envios";
  const payload = { ...scope, shipmentId, orderId: order.id };
  const act = () =>
    run(`${action}:${shipmentId}`, async () => {
      if (action === "label") {
        // The window has to open while the press is still being handled. That works because `run`
        // calls its work without awaiting anything first, and nothing is awaited before this line
        // either. An `await` added on that path could get the window blocked.
        await openLabel(provider, payload);
        showNotification("Etiqueta preparada.");
        return;
      }
      // Both are called detached from the client, so they must not rely on `this`.
      const { track, cancelShipment } = shippingCenterClient;
      await (action === "track" ? track : cancelShipment)(provider, payload);
      showNotification("Envío actualizado.");
      void shipping.onRefreshOrders();
    });
  // Tracking and labels start at once, which also keeps the label's window within the press.
  if (action !== "cancel") {
    void act();
    return;
  }
  setConfirmDialog({
    title: "Cancelar guía",
    msg: "¿Cancelar esta guía? El proveedor puede no devolver el costo del envío.",
    cancelText: "Volver",
    action: act,
  });
}

/** Call this directly in the press's handler, since browsers only open a window then. */
async function openLabel(provider: string, payload: object): Promise<void> {
  const showInWindow = openWindowInAdvance();
  const answer = await shippingCenterClient.getLabel(provider, payload).catch((error) => {
    // Settles the window that is already open, then passes the error on, so that `run` reports it
    // and no success message follows.
    showInWindow("");
    throw error;
  });
  showInWindow(firstText(toFields(toFields(answer).label).downloadUrl));
}
