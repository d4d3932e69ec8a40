import type { FirebaseOptions } from "firebase/app";

/** The local backend serves any project; the SDK insists on names. */
export const localWebConfig = {
  apiKey: "local",
  projectId: "quorvi-local",
  storageBucket: "quorvi-local.appspot.com",
} satisfies FirebaseOptions;

/** Each function has its name below this path, as in Google's own emulator. */
export const localFunctionsPath = "/quorvi-local/us-central1/api";
