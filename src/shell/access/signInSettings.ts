import { backendAuth } from "../../core/backend/backendAuth";
import { googleOAuthClientId } from "../../core/settings/backendSettings";

/** The settings that must agree between the cloud project and Google. Support reads them when nobody can sign in. */
export function describeSignInSettings() {
  const { authDomain = "" } = backendAuth.config;
  return {
    host: window.location.hostname,
    authDomain,
    redirectUri: `https://${authDomain}/__/auth/handler`,
    clientId: googleOAuthClientId,
  };
}
