/*
 * Shows one of two windows for the shipping account, chosen by a single field of the sale store:
 * the form that connects an account, or the portal where one is created. Writing the other value
 * to that field switches between them, so a cashier who has created an account comes back to the
 * form. Closing is left to the parent through its callback.
 */
import { useEffect } from "react";
import { canConnectShippingAccount, canOpenShippingWallet } from "../../shipping/account/accountRights";
import { ConnectAccountModal } from "../../shipping/account/ConnectAccountModal";
import { connectEnvios99Account } from "../../shipping/account/connectAccount";
import { PortalWindow } from "../../shipping/account/PortalWindow";
import { hasPortal, portalAddresses } from "../../shipping/account/portalAddresses";
import { usePosSale, usePosShell, usePosStores } from "../state/PosSaleProvider";

interface AccountWindowsProps {
  /** Called with true once they are loaded. */
  keep: (isKept: boolean) => void;
  onClose: () => void;
}

/** Connects the store's account at 99Envios, or first creates one. */
export default function AccountWindows({ keep, onClose }: AccountWindowsProps) {
  const { sale, shell } = usePosStores();
  const shown = usePosSale(({ shippingAccountWindow }) => shippingAccountWindow);
  const profile = usePosShell(({ settings }) => settings.selectedProfile);
  // An effect runs only after the component has been rendered, so the parent hears of it once the
  // windows are really there.
  useEffect(() => keep(true), [keep]);
  return (
    <>
      <ConnectAccountModal
        isOpen={shown === "connect"}
        mayConnect={canConnectShippingAccount(profile)}
        onClose={onClose}
        onCreateAccount={hasPortal ? () => sale.setState({ shippingAccountWindow: "create" }) : undefined}
        onConnectAccount={async (email, password) => {
          // If connecting fails, the await throws and the window isn't closed, so the form stays
          // for another try.
          await connectEnvios99Account(shell.getState(), email, password);
          onClose();
        }}
      />
      {shown === "create" && (
        <PortalWindow
          address={portalAddresses.home}
          mode="createAccount"
          walletAllowed={canOpenShippingWallet(profile)}
          onContinueAccountCreated={() => sale.setState({ shippingAccountWindow: "connect" })}
          onBack={onClose}
          backLayerId="pos:shipping-portal"
          backLayerLabel="Crear cuenta 99Envios"
        />
      )}
    </>
  );
}
