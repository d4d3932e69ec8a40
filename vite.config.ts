/*
 * Sets up Vite for the site: React, Tailwind and the project's own plugins from scripts/site, with
 * the browsers that the CSS must suit, the worker format and the development port.
 */
import tailwindcss from "@tailwindcss/vite";
import react from "@vitejs/plugin-react";
import { defineConfig } from "vite";
import { appFileList } from "./scripts/site/appFileList.ts";
import { buildIdentity } from "./scripts/site/buildIdentity.ts";
import { firebaseSettings, settingPrefixes } from "./scripts/site/firebaseSettings.ts";
import { firstViewFiles } from "./scripts/site/firstViewFiles.ts";
import { hosting } from "./scripts/site/hosting.ts";
import { inlineScripts } from "./scripts/site/inlineScripts.ts";
import { licensePage } from "./scripts/site/licensePage.ts";
import { olderHeights } from "./scripts/site/olderHeights.ts";
import { pageValues } from "./scripts/site/pageValues.ts";
import { rootScripts } from "./scripts/site/rootScripts.ts";
import { textRecognitionFiles } from "./scripts/site/textRecognitionFiles.ts";

/**
 * Vite calls plugins of equal rank in the order of this list, so moving one can change what a
 * later one finds. Only environment variables that begin with one of the envPrefix values reach
 * the code in the browser.
 */
export default defineConfig({
  plugins: [
    react(),
    tailwindcss(),
    buildIdentity(),
    pageValues(),
    inlineScripts(),
    rootScripts(),
    textRecognitionFiles(),
    licensePage(),
    olderHeights(),
    appFileList(),
    firstViewFiles(),
    firebaseSettings(),
    hosting(),
  ],
  envPrefix: settingPrefixes,
  // Older iPhones, which many buyers have, skip rules for a screen's width in the newest form.
  build: { cssTarget: ["chrome111", "edge111", "firefox114", "safari15.6"] },
  worker: { format: "es" },
  server: { port: 5173 },
});
