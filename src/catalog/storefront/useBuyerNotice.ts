import { useCallback, useRef, useState } from "react";
import type { Notification } from "../../ui/feedback/notification";

/** Shows a notice. Without a time, it stays until the buyer closes it. */
export type TellBuyer = (notice: Notification, forMs?: number) => void;

/** Holds the notice for the buyer. There is only one at a time: a new one replaces the last. */
export function useBuyerNotice() {
  const [notice, setNotice] = useState<Notification>();
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const tell: TellBuyer = useCallback((next, forMs) => {
    clearTimeout(timer.current);
    setNotice(next);
    if (forMs) timer.current = setTimeout(() => setNotice(undefined), forMs);
  }, []);
  const dismiss = useCallback(() => setNotice(undefined), []);
  return { notice, tell, dismiss };
}
