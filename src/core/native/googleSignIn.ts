import type { SignInResult } from "@capacitor-firebase/authentication";
import {
  describePluginError,
  isNativePluginNotImplemented,
  isQuorviNativeAndroid,
  loadPluginModule,
} from "./nativeBridge";

/**
 * Chooses a Google account in the system's own window and returns the credential, with which the page signs in itself.
 * Null where the shell offers no such window.
 */
export async function signInWithNativeGoogleIfAvailable(): Promise<SignInResult | null> {
  const plugin = isQuorviNativeAndroid()
    ? await loadPluginModule(() => import("@capacitor-firebase/authentication"))
    : undefined;
  if (!plugin) return null;
  const chooseAccount = (useCredentialManager: boolean) =>
    plugin.FirebaseAuthentication.signInWithGoogle({ skipNativeAuth: true, useCredentialManager });
  try {
    return await chooseAccount(true).catch((error: unknown) => {
      // The credential manager knows no account on some phones; the older chooser does.
      if (lacksCredentials(error)) return chooseAccount(false);
      throw error;
    });
  } catch (error) {
    if (isNativePluginNotImplemented(error)) return null;
    throw error;
  }
}

function lacksCredentials(error: unknown): boolean {
  return /no credentials?|no_credentials|credential_unavailable/.test(describePluginError(error));
}
