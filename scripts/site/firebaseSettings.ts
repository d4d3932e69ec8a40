import type { Plugin, ResolvedConfig } from "vite";

/**
 * The prefixes of a deployment's settings. The site and the functions are built with the same ones, and read no others
 * from the environment.
 */
export const settingPrefixes = ["VITE_", "QUORVI_GOOGLE_MERCHANT_FEED_ENABLED"];

/** Without any one of these, nobody can sign in. */
const PROJECT = ["API_KEY", "AUTH_DOMAIN", "PROJECT_ID", "STORAGE_BUCKET", "MESSAGING_SENDER_ID", "APP_ID"];
/** Without the product's domain, the links that stores share lead to the machine of the person who opens them. */
const NEEDED = [...PROJECT.map((name) => `VITE_FIREBASE_${name}`), "VITE_PRODUCT_DOMAIN"];

/**
 * Warns when a build lacks settings of its Firebase project: its first page would open without any sign of the fault.
 * Local builds don't need them.
 */
export function firebaseSettings(): Plugin {
  let config: ResolvedConfig;
  return {
    name: "quorvi:firebase-settings",
    apply: "build",
    configResolved(resolved) {
      config = resolved;
    },
    // Runs after the list of built files was printed, so that the warning stands below it.
    closeBundle() {
      const { env, logger } = config;
      const missing = NEEDED.filter((name) => !env[name]);
      if (env.VITE_LOCAL_BACKEND_URL || !missing.length) return;
      logger.warn(
        `\nThis build isn't fit for a shop: it was made without ${missing.join(", ")}. See docs/firebase.md.`,
      );
    },
  };
}
