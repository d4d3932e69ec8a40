import { useCallback, useRef, useState } from "react";
import type { Notification } from "../../ui/feedback/notification";

/** Without a time it stays until the buyer takes it away. */
export type TellBuyer = (notice: Notification, forMs?: number) => void;

/** One notice at a time: the next one takes the place of the last. */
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
