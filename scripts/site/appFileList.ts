import type { Plugin, ResolvedConfig } from "vite";
import { listAssets, listOwnFiles } from "./builtAssets.ts";

/** What a person can see first. A new build opens on a device only when their code is there. */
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

/** Two megabytes that only those need who read PDFs. */
const PDF_READER = "src/core/documents/pdfReader.ts";

/** What the screens read. It keeps its name when it changes: the worker looks for a newer one whenever it is read. */
const DATA_FILES = ["/data/municipios-dane.json"];

/** Tells the offline worker which files belong to a build. */
export function appFileList(): Plugin {
  let config: ResolvedConfig;
  return {
    name: "quorvi:app-file-list",
    apply: "build",
    configResolved(resolved) {
      config = resolved;
    },
    generateBundle: {
      // Scripts that only brought styles are taken out before.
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
