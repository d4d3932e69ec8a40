/*
 * Connects the shipping desk's state to the window that links a 99Envios account and to the one
 * that shows the carrier's portal. Both read whether they are open from `desk.state` and close by
 * writing to it. They also lead to each other: creating an account moves from the first to the
 * portal, and continuing from there reopens the first.
 */
import { useStore } from "zustand";
import { canConnectShippingAccount, canOpenShippingWallet } from "../../shipping/account/accountRights";
import { ConnectAccountModal } from "../../shipping/account/ConnectAccountModal";
import { connectEnvios99Account, markConnectionAnswered } from "../../shipping/account/connectAccount";
import { PortalWindow } from "../../shipping/account/PortalWindow";
import { hasPortal, portalAddresses } from "../../shipping/account/portalAddresses";
import type { ShippingDesk } from "./shippingDesk";

/** Asks for the store's account at 99Envios. Whoever closes it has answered that too. */
export function ConnectAccount({ desk }: { desk: ShippingDesk }) {
  const isOpen = useStore(desk.state, ({ isConnectAccountOpen }) => isConnectAccountOpen);
  const mayConnect = useStore(desk.shell, ({ settings }) => canConnectShippingAccount(settings.selectedProfile));
  const close = () => desk.state.setState({ isConnectAccountOpen: false });
  // One update closes this window and opens the portal, so there is no moment with both or neither
  // open.
  const createAccount = () =>
    desk.state.setState({
      isConnectAccountOpen: false,
      view: "portal",
      portal: { address: portalAddresses.home, mode: "createAccount" },
    });
  return (
    <ConnectAccountModal
      isOpen={isOpen}
      mayConnect={mayConnect}
      onClose={() => {
        // The store is read at the moment of closing, and is marked as answered before the window
        // goes.
        markConnectionAnswered(desk.shell.getState().settings.activeStoreId);
        close();
      }}
      onCreateAccount={hasPortal ? createAccount : undefined}
      onConnectAccount={async (email, password) => {
        // Closing waits for the connection. If it fails, the line below is skipped and the window
        // stays open, with the rejection passed on to the modal.
        await connectEnvios99Account(desk.shell.getState(), email, password);
        close();
      }}
    />
  );
}

/**
 * Shows the portal at the address and in the mode kept in `portal`, and lets the profile's rights
 * decide about the wallet. Going back and closing do the same here.
 */
export function Portal({ desk }: { desk: ShippingDesk }) {
  const isOpen = useStore(desk.state, ({ view }) => view === "portal");
  const portal = useStore(desk.state, (state) => state.portal);
  const profile = useStore(desk.shell, ({ settings }) => settings.selectedProfile);
  // Has to follow the hooks above, since React needs them in the same order on each render.
  if (!isOpen) return null;
  // An empty `view` means no window. `portal` keeps its last address, which does no more than wait
  // until `view` is "portal" again.
  const close = () => desk.state.setState({ view: "" });
  return (
    <PortalWindow
      {...portal}
      walletAllowed={canOpenShippingWallet(profile)}
      onClose={close}
      onBack={close}
      onContinueAccountCreated={() => desk.state.setState({ view: "", isConnectAccountOpen: true })}
      backLayerId="orders:shipping-panel:portal"
      backLayerLabel="Panel de envios"
    />
  );
}
