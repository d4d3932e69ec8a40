import type { Plugin, ResolvedConfig } from "vite";

/** Without any of these nobody can sign in. */
const NEEDED = ["API_KEY", "AUTH_DOMAIN", "PROJECT_ID", "STORAGE_BUCKET", "MESSAGING_SENDER_ID", "APP_ID"];

/**
 * Names the settings of the Firebase project that a build lacks: its first page would open all the same, and say nothing of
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
      const missing = NEEDED.map((name) => `VITE_FIREBASE_${name}`).filter((name) => !env[name]);
      if (env.VITE_LOCAL_BACKEND_URL || !missing.length) return;
      logger.warn(`\nNobody can sign in to this build. It was made without ${missing.join(", ")}: see the README.`);
    },
  };
}
