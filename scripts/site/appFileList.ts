import type { Plugin, ResolvedConfig } from "vite";
import { listAssets, listOwnFiles } from "./builtAssets.ts";

/** The screens that a person can see first. A device only opens a new build when it has their code. */
const FIRST_SCREENS = [
  "src/main.ts",
  "src/shell/App.tsx",
  "src/shell/AppShell.tsx",
  "src/shell/AccountServices.tsx",
  "src/shell/profiles/ProfileLockScreen.tsx",
  "src/shell/layout/MainLayout.tsx",
  "src/shell/layout/tabs/PosTab.tsx",
  "src/shell/BuyersPage.tsx",
  "src/shell/OnlineStorePage.tsx",
  "src/catalog/customerForm/PublicCustomerFormPage.tsx",
];

/** Two megabytes that are only needed for reading PDFs. */
const PDF_READER = "src/core/documents/pdfReader.ts";

/**
 * Data that the screens read. Its address stays the same when it changes, so the worker looks for a newer version
 * whenever it is read.
 */
const DATA_FILES = ["/data/municipios-dane.json"];

/** Writes the list of files that belong to a build, for the offline worker. */
export function appFileList(): Plugin {
  let config: ResolvedConfig;
  return {
    name: "quorvi:app-file-list",
    apply: "build",
    configResolved(resolved) {
      config = resolved;
    },
    generateBundle: {
      // Runs last, when scripts that only contained styles have been removed.
      order: "post",
      handler(_, bundle) {
        const buildId: string = JSON.parse(config.define?.["import.meta.env.VITE_BUILD_ID"]);
        const firstScreens = listAssets(bundle, FIRST_SCREENS);
        const assets = Object.keys(bundle).filter((file) => file.startsWith(`${config.build.assetsDir}/`));
        const invoiceReader = listOwnFiles(bundle, PDF_READER);
        const named = new Set([...firstScreens, ...invoiceReader]);
        const otherAssets = assets.map((file) => `/${file}`).filter((address) => !named.has(address));
        const otherScreens = [...otherAssets, ...DATA_FILES];
        const source = JSON.stringify({ buildId, firstScreens, otherScreens, invoiceReader });
        this.emitFile({ type: "asset", fileName: "app-files.json", source });
      },
    },
  };
}
