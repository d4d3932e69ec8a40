import { signInAnonymously } from "firebase/auth";
import { backendAuth } from "../../core/backend/backendAuth";
import { STORE_UNREACHABLE } from "./profileInviteClient";

/** The nameless account that a device of the staff works under. The SDK's own words for a failure are for developers. */
export async function openTechnicalSession(): Promise<void> {
  if (backendAuth.currentUser) return;
  await signInAnonymously(backendAuth).catch((cause: unknown) => {
    throw new Error(STORE_UNREACHABLE, { cause });
  });
}
