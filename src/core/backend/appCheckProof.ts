import { getLimitedUseToken, getToken } from "firebase/app-check";
import { activateAppCheck } from "./appCheck";
import { firebaseApp } from "./firebaseApp";

/**
 * The proof for requests that the SDK doesn't send itself. Empty where App Check is off. Some functions accept each
 * proof only once.
 */
export async function getAppCheckProof({ isForOnce = false } = {}): Promise<string> {
  const appCheck = activateAppCheck(firebaseApp);
  if (!appCheck) return "";
  return (await (isForOnce ? getLimitedUseToken(appCheck) : getToken(appCheck))).token;
}
