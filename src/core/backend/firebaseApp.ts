import { type FirebaseOptions, getApps, initializeApp } from "firebase/app";
import { firebaseWebConfig, ownAuthHosts } from "../settings/backendSettings";
import { activateAppCheck } from "./appCheck";
import { normalizeHost } from "./googleSignInRules";

const hostname = globalThis.location?.hostname ?? "";

export const firebaseApp = getApps()[0] ?? initializeApp(getBackendConfigForHost(firebaseWebConfig, hostname));

activateAppCheck(firebaseApp);

export function getBackendConfigForHost(config: FirebaseOptions, hostname: string): FirebaseOptions {
  return { ...config, authDomain: resolveAuthDomainForHost(config.authDomain ?? "", hostname) };
}

/** People sign in on the address they are at, when it is one of ours: browsers distrust a detour over another one. */
function resolveAuthDomainForHost(configuredDomain: string, hostname: string): string {
  const currentHost = normalizeHost(hostname);
  return ownAuthHosts.includes(currentHost) ? currentHost : normalizeHost(configuredDomain);
}
