import { useEffect, useEffectEvent } from "react";
import { isDialogOpen } from "../../ui/modal/openDialogs";

/** Lets Escape leave a mode of the page, unless a dialog lies above. The menu behind it stays open. */
export function useEscapeFromMode(isOn: boolean, leave: () => void): void {
  const leaveOnEscape = useEffectEvent((event: KeyboardEvent) => {
    if (event.key !== "Escape" || isDialogOpen()) return;
    event.preventDefault();
    leave();
  });
  useEffect(() => {
    if (!isOn) return;
    const listen = (event: KeyboardEvent) => leaveOnEscape(event);
    window.addEventListener("keydown", listen, { capture: true });
    return () => window.removeEventListener("keydown", listen, { capture: true });
  }, [isOn]);
}
