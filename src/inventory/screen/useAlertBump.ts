import { useEffect, useState } from "react";
import { playNotificationChime } from "../../core/runtime/sounds";

const BUMP_MS = 1_800;
const VIBRATION_MS = 45;

/**
 * The last alerts that were announced. They are kept after the page is left, so that people who come back aren't told
 * again.
 */
let toldAlerts = "";

/** Returns true for a moment when other products than before are running out. The device also vibrates and chimes. */
export function useAlertBump(signature: string): boolean {
  const [bumped, setBumped] = useState("");
  useEffect(() => {
    if (!signature || signature === toldAlerts) return;
    toldAlerts = signature;
    setBumped(signature);
    // Some browsers refuse to vibrate until a person has touched the page.
    navigator.vibrate?.(VIBRATION_MS);
    playNotificationChime();
  }, [signature]);
  useEffect(() => {
    if (!bumped) return;
    const timer = setTimeout(() => setBumped(""), BUMP_MS);
    return () => clearTimeout(timer);
  }, [bumped]);
  return bumped !== "";
}
