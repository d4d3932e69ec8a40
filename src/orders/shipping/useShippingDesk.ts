import { useEffect, useLayoutEffect, useState } from "react";
import { createShippingDesk, type ShippingDesk, type ShippingShell } from "./shippingDesk";

/** One desk for each visit of the page; undefined if the store doesn't send with 99Envios. */
export function useShippingDesk(shell: ShippingShell | undefined): ShippingDesk | undefined {
  const [desk] = useState(() => shell && createShippingDesk(shell));
  useLayoutEffect(() => {
    if (desk && shell) desk.shell.setState(shell);
  }, [desk, shell]);
  useEffect(() => {
    desk?.state.setState({ isPageLeft: false });
    return () => desk?.state.setState({ isPageLeft: true });
  }, [desk]);
  return desk;
}
