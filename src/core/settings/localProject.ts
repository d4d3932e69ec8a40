import type { FirebaseOptions } from "firebase/app";

/** The local backend serves any project; the SDK insists on names. */
export const localWebConfig = {
  apiKey: "local",
  projectId: "quorvi-local",
  storageBucket: "quorvi-local.appspot.com",
} satisfies FirebaseOptions;

/** Below it each function has its name, as at Google's own emulator of functions. */
export const localFunctionsPath = "/quorvi-local/us-central1/api";
