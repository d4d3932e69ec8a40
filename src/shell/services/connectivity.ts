import { useEffect } from "react";
import { isQuorviNativeAndroid } from "../../core/native/nativeBridge";
import { useSession } from "../state/session";

/**
 * Follows the browser's reports about the network. Android's web view reports "offline" on lines that work, so there it
 * is ignored.
 */
export function useConnectivity(): void {
  useEffect(() => {
    if (isQuorviNativeAndroid()) return;
    const update = () => useSession.setState({ isOnline: navigator.onLine });
    update();
    window.addEventListener("online", update);
    window.addEventListener("offline", update);
    return () => {
      window.removeEventListener("online", update);
      window.removeEventListener("offline", update);
    };
  }, []);
}
