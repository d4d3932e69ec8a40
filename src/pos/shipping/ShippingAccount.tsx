import { Suspense, useEffect } from "react";
import { lazyWindow } from "../../ui/modal/lazyWindow";
import { usePosSale, usePosShell, usePosStores } from "../state/PosSaleProvider";

const AccountWindows = lazyWindow(() => import("./AccountWindows"));

/** Opens the way to an account at 99Envios: for a quote, or because the store's settings ask for it. */
export function ShippingAccount() {
  const { sale, shell } = usePosStores();
  const isOpen = usePosSale(({ shippingAccountWindow }) => shippingAccountWindow !== "");
  const requestedAt = usePosShell(({ data }) => data.envios99ConnectRequestedAt);
  useEffect(() => {
    if (!requestedAt) return;
    sale.setState({ shippingAccountWindow: "connect" });
    shell.getState().actions.onEnvios99ConnectOpened();
  }, [requestedAt, sale, shell]);
  if (!isOpen) return null;
  return (
    <Suspense>
      <AccountWindows onClose={() => sale.setState({ shippingAccountWindow: "" })} />
    </Suspense>
  );
}
