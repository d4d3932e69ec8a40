import { readStored, writeStored } from "../../core/runtime/deviceStorage";
import { canOpenShippingWallet } from "../../shipping/account/accountRights";
import { portalAddresses } from "../../shipping/account/portalAddresses";
import type { ShippingDesk, ShippingDeskState } from "./shippingDesk";

/** Everything that sends parcels needs a network. Without one, the person is told. */
export function isShippingOnline({ state, shell }: ShippingDesk): boolean {
  const { isOnline } = shell.getState().settings;
  if (!isOnline) state.setState({ isOfflineNoticeOpen: true });
  return isOnline;
}

export function openGuidePrinting(desk: ShippingDesk): void {
  if (isShippingOnline(desk)) desk.state.setState({ view: "print" });
}

export function openPortal(desk: ShippingDesk, address: string): void {
  if (isShippingOnline(desk)) desk.state.setState({ view: "portal", portal: { address, mode: "portal" } });
}

/** What to know before 99Envios is asked for a pickup, or for a manifest; of the latter, people read once. */
export function openShippingInfo(desk: ShippingDesk, information: Exclude<ShippingDeskState["information"], "">): void {
  if (information === "manifest" && readStored(getManifestKey(desk)) === "1")
    openPortal(desk, portalAddresses.shipments);
  else if (isShippingOnline(desk)) desk.state.setState({ information });
}

export function continueShippingInfo(desk: ShippingDesk): void {
  const { information } = desk.state.getState();
  desk.state.setState({ information: "" });
  if (information === "manifest") writeStored(getManifestKey(desk), "1");
  openPortal(desk, information === "manifest" ? portalAddresses.shipments : portalAddresses.pickups);
}

export function openEnvios99Wallet(desk: ShippingDesk): void {
  const { settings, actions } = desk.shell.getState();
  if (canOpenShippingWallet(settings.selectedProfile)) {
    openPortal(desk, portalAddresses.wallet);
    return;
  }
  actions.showNotification("Solo un administrador o un perfil autorizado puede abrir la cartera de 99Envios.", "error");
}

function getManifestKey({ shell }: ShippingDesk): string {
  return `quorvi-99envios-manifest-info-seen-${shell.getState().settings.activeStoreId || "store"}`;
}
