import { useEffect, useState } from "react";
import { playNotificationChime } from "../../core/runtime/sounds";

const BUMP_MS = 1_800;
const VIBRATION_MS = 45;

/** Outlives the page: who comes back to the same alerts has been told. */
let toldAlerts = "";

/** True for a moment when other things run out than before. The device vibrates and chimes with it. */
export function useAlertBump(signature: string): boolean {
  const [bumped, setBumped] = useState("");
  useEffect(() => {
    if (!signature || signature === toldAlerts) return;
    toldAlerts = signature;
    setBumped(signature);
    // Some browsers refuse it until a person has touched the page.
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
