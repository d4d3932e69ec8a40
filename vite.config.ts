import tailwindcss from "@tailwindcss/vite";
import react from "@vitejs/plugin-react";
import { defineConfig } from "vite";
import { buildIdentity } from "./scripts/site/buildIdentity.ts";
import { inlineScripts } from "./scripts/site/inlineScripts.ts";
import { pageSettings } from "./scripts/site/pageSettings.ts";
import { rootScripts } from "./scripts/site/rootScripts.ts";

export default defineConfig({
  plugins: [react(), tailwindcss(), buildIdentity(), pageSettings(), inlineScripts(), rootScripts()],
  server: { port: 5173 },
});
