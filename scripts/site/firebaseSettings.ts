import type { Plugin, ResolvedConfig } from "vite";

/** How the settings of a deployment begin. Site and functions are built with the same, and read no others of the environment. */
export const settingPrefixes = ["VITE_", "QUORVI_GOOGLE_MERCHANT_FEED_ENABLED"];

/** Without any of these nobody can sign in. */
const PROJECT = ["API_KEY", "AUTH_DOMAIN", "PROJECT_ID", "STORAGE_BUCKET", "MESSAGING_SENDER_ID", "APP_ID"];
/** Without the last one, the links that stores share lead to the machine of whoever opens them. */
const NEEDED = [...PROJECT.map((name) => `VITE_FIREBASE_${name}`), "VITE_PRODUCT_DOMAIN"];

/**
 * Names the settings of its project that a build lacks: its first page would open all the same, and say nothing of
 * it. Whoever only tries the build needs none.
 */
export function firebaseSettings(): Plugin {
  let config: ResolvedConfig;
  return {
    name: "quorvi:firebase-settings",
    apply: "build",
    configResolved(resolved) {
      config = resolved;
    },
    // After the list of all files, where it is seen.
    closeBundle() {
      const { env, logger } = config;
      const missing = NEEDED.filter((name) => !env[name]);
      if (env.VITE_LOCAL_BACKEND_URL || !missing.length) return;
      logger.warn(`\nThis build isn't fit for a shop: it was made without ${missing.join(", ")}. See the README.`);
    },
  };
}
