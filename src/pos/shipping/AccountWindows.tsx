import { canOpenShippingWallet } from "../../orders/screen/orderPermissions";
import { ConnectAccountModal } from "../../shipping/account/ConnectAccountModal";
import { connectEnvios99Account } from "../../shipping/account/connectAccount";
import { PortalWindow } from "../../shipping/account/PortalWindow";
import { hasPortal, portalAddresses } from "../../shipping/account/portalAddresses";
import { usePosSale, usePosShell, usePosStores } from "../state/PosSaleProvider";

/** Where a store connects its account at 99Envios, or first creates one. */
export default function AccountWindows({ onClose }: { onClose: () => void }) {
  const { sale, shell } = usePosStores();
  const shown = usePosSale(({ shippingAccountWindow }) => shippingAccountWindow);
  const profile = usePosShell(({ settings }) => settings.selectedProfile);
  return (
    <>
      <ConnectAccountModal
        isOpen={shown === "connect"}
        onClose={onClose}
        onCreateAccount={hasPortal ? () => sale.setState({ shippingAccountWindow: "create" }) : undefined}
        onConnectAccount={async (email, password) => {
          await connectEnvios99Account(shell.getState(), email, password);
          onClose();
        }}
      />
      {shown === "create" && (
        <PortalWindow
          address={portalAddresses.home}
          mode="createAccount"
          walletAllowed={profile !== null && canOpenShippingWallet(profile)}
          onContinueAccountCreated={() => sale.setState({ shippingAccountWindow: "connect" })}
          onBack={onClose}
          backLayerId="pos:shipping-portal"
          backLayerLabel="Crear cuenta 99Envios"
        />
      )}
    </>
  );
}
