import { useEffect } from "react";
import { canOpenShippingWallet } from "../../orders/screen/orderPermissions";
import { ConnectAccountModal } from "../../shipping/account/ConnectAccountModal";
import { connectEnvios99Account } from "../../shipping/account/connectAccount";
import { PortalWindow } from "../../shipping/account/PortalWindow";
import { hasPortal, portalAddresses } from "../../shipping/account/portalAddresses";
import type { PosSaleState } from "../sale/posSaleState";
import { usePosSale, usePosShell, usePosStores } from "../state/PosSaleProvider";

/** Where a store connects its account at 99Envios, or first creates one: for a quote, or because its settings ask for it. */
export function ShippingAccount() {
  const { sale, shell } = usePosStores();
  const shown = usePosSale(({ shippingAccountWindow }) => shippingAccountWindow);
  const profile = usePosShell(({ settings }) => settings.selectedProfile);
  const show = (shippingAccountWindow: PosSaleState["shippingAccountWindow"]) =>
    sale.setState({ shippingAccountWindow });

  const requestedAt = usePosShell(({ data }) => data.envios99ConnectRequestedAt);
  useEffect(() => {
    if (!requestedAt) return;
    sale.setState({ shippingAccountWindow: "connect" });
    shell.getState().actions.onEnvios99ConnectOpened();
  }, [requestedAt, sale, shell]);

  return (
    <>
      <ConnectAccountModal
        isOpen={shown === "connect"}
        onClose={() => show("")}
        onCreateAccount={hasPortal ? () => show("create") : undefined}
        onConnectAccount={async (email, password) => {
          await connectEnvios99Account(shell.getState(), email, password);
          show("");
        }}
      />
      {shown === "create" && (
        <PortalWindow
          address={portalAddresses.home}
          mode="createAccount"
          walletAllowed={profile !== null && canOpenShippingWallet(profile)}
          onContinueAccountCreated={() => show("connect")}
          onBack={() => show("")}
          backLayerId="pos:shipping-portal"
          backLayerLabel="Crear cuenta 99Envios"
        />
      )}
    </>
  );
}
