import { Suspense, useEffect, useState } from "react";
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
  // Once opened, the windows stay: somebody who looks something up first finds what they had typed.
  const [isKept, keep] = useState(false);
  if (!isOpen && !isKept) return null;
  return (
    <Suspense>
      <AccountWindows keep={keep} onClose={() => sale.setState({ shippingAccountWindow: "" })} />
    </Suspense>
  );
}
