import { loadEnv } from "vite";

const { VITE_ANDROID_PACKAGE_ID } = loadEnv("production", process.cwd());

/** For the tool that puts the built site into an Android application; see `docs/android.md`. */
export default {
  appId: VITE_ANDROID_PACKAGE_ID,
  appName: "Quorvi",
  webDir: "dist",
  plugins: { FirebaseAuthentication: { providers: ["google.com"] } },
};
