import { getToken } from "firebase/app-check";
import { activateAppCheck } from "./appCheck";
import { firebaseApp } from "./firebaseApp";

/** For requests that the SDK doesn't send itself. Empty where App Check is off. */
export async function getAppCheckProof(): Promise<string> {
  const appCheck = activateAppCheck(firebaseApp);
  return appCheck ? (await getToken(appCheck)).token : "";
}
