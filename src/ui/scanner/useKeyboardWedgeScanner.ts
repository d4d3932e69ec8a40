import { useEffect, useEffectEvent } from "react";
import { takeScannedCodes, takeUnclaimedCodes } from "./keyboardReader";

/**
 * Gets each code from a reader that is connected as a keyboard, wherever on the page the focus is. Where several take codes,
 * the last that began has them.
 */
export function useKeyboardWedgeScanner(onCode: (code: string) => void, isEnabled = true): void {
  const take = useEffectEvent(onCode);
  useEffect(() => (isEnabled ? takeScannedCodes((code) => take(code)) : undefined), [isEnabled]);
}

/** Receives the codes that nothing on the open screen takes. */
export function useUnclaimedCodes(onCode: (code: string) => void): void {
  const take = useEffectEvent(onCode);
  useEffect(() => takeUnclaimedCodes((code) => take(code)), []);
}
