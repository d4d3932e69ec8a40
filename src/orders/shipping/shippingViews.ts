import type { StoreRow } from "../../core/rules/storeRow";
import { readStored, writeStored } from "../../core/runtime/deviceStorage";
import { getEnvios99GuideNumber } from "../../sales/parcel/envios99Guide";
import { portalAddresses } from "../../shipping/account/portalAddresses";
import { getShippingKey } from "../../shipping/shippingKey";
import type { ShippingDesk, ShippingDeskState } from "./shippingDesk";

/** Everything that sends parcels needs one. Where there is none, the person is told, and the answer is false. */
export function requireNetwork({ state, shell }: ShippingDesk): boolean {
  const { isOnline } = shell.getState().settings;
  if (!isOnline) state.setState({ isOfflineNoticeOpen: true });
  return isOnline;
}

export function openGuidePrinting(desk: ShippingDesk): void {
  if (requireNetwork(desk)) desk.state.setState({ view: "print" });
}

/** Asks whether the order's guide is to be downloaded now. */
export function openGuidePrintPrompt({ state, shell }: ShippingDesk, order: StoreRow): void {
  if (getEnvios99GuideNumber(order)) state.setState({ guideToPrint: order });
  else {
    const { showNotification } = shell.getState().actions;
    showNotification("Este pedido aún no tiene un número de guía 99Envios.", "error");
  }
}

export function openPortal(desk: ShippingDesk, address: string): void {
  if (requireNetwork(desk)) desk.state.setState({ view: "portal", portal: { address, mode: "portal" } });
}

/**
 * Shows what to know before 99Envios is asked for a pickup or for a manifest. The text about manifests is shown once.
 */
export function openShippingInfo(desk: ShippingDesk, information: Exclude<ShippingDeskState["information"], "">): void {
  if (information === "manifest" && readStored(getManifestKey(desk)) === "1")
    openPortal(desk, portalAddresses.shipments);
  else if (requireNetwork(desk)) desk.state.setState({ information });
}

export function continueShippingInfo(desk: ShippingDesk): void {
  const { information } = desk.state.getState();
  desk.state.setState({ information: "" });
  if (information === "manifest") writeStored(getManifestKey(desk), "1");
  openPortal(desk, information === "manifest" ? portalAddresses.shipments : portalAddresses.pickups);
}

const getManifestKey = ({ shell }: ShippingDesk) =>
  getShippingKey("manifest-info-seen", shell.getState().settings.activeStoreId);
