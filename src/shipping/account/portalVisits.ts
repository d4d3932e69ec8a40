import { useEffect, useState } from "react";
import { readStored, writeStored } from "../../core/runtime/deviceStorage";

/**
 * Keys and limits for what the device remembers of visits to 99Envios' site. People need help to sign in on the first
 * ones.
 */
const WARNING_KEY = "quorvi-99envios-portal-warning-seen";
const WARNING_SECONDS = 5;
const NUDGES_KEY = "quorvi-99envios-login-nudge-count";
const MAX_NUDGES = 3;
const NUDGE_MS = 6_000;

/** Shows the warning until somebody has had time to read it and has confirmed it. */
export function usePortalWarning() {
  const [isWarned, setIsWarned] = useState(() => readStored(WARNING_KEY) !== "1");
  const [secondsLeft, setSecondsLeft] = useState(WARNING_SECONDS);
  const isCounting = isWarned && secondsLeft > 0;
  useEffect(() => {
    if (!isCounting) return;
    const timer = setInterval(() => setSecondsLeft((seconds) => seconds - 1), 1_000);
    return () => clearInterval(timer);
  }, [isCounting]);
  return {
    isWarned,
    secondsLeft,
    acknowledge() {
      writeStored(WARNING_KEY, "1");
      setIsWarned(false);
    },
  };
}

/** Returns true while the sign-in button should draw attention to itself. */
export function useSignInNudge(): boolean {
  const [nudges] = useState(() => Number(readStored(NUDGES_KEY)) || 0);
  const [isNudged, setIsNudged] = useState(nudges < MAX_NUDGES);
  useEffect(() => {
    if (nudges >= MAX_NUDGES) return;
    writeStored(NUDGES_KEY, String(nudges + 1));
    const timer = setTimeout(() => setIsNudged(false), NUDGE_MS);
    return () => clearTimeout(timer);
  }, [nudges]);
  return isNudged;
}
