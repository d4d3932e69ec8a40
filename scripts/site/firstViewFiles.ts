import { join } from "node:path";
import type { Plugin, Rolldown } from "vite";
import { listAssets } from "./builtAssets.ts";

const ENTRY = "src/main.ts";
const ROOT = "src/shell/App.tsx";
const SHOP = "src/shell/AppShell.tsx";
const BUYERS = "src/shell/BuyersPage.tsx";
/** Needs everything that the buyers' catalog needs, and draws it differently. */
const STORE = "src/shell/OnlineStorePage.tsx";
/** Also shown on a store's own host, when its catalog says so. */
const DESIGN = "src/online-store/storefront/PremiumStorefrontPage.tsx";
const FORM = "src/catalog/customerForm/PublicCustomerFormPage.tsx";
/** What somebody who works in a store sees on returning: the account, its profiles, the layout and the till. */
const TILL = ["AccountServices", "profiles/ProfileLockScreen", "layout/MainLayout", "layout/tabs/PosTab"].map(
  (name) => `src/shell/${name}.tsx`,
);
const OWN_PAGES = ["Landing", "Privacy", "Beta"].map((name) => `src/marketing/Quorvi${name}Page.ts`);

/**
 * Puts the code that people wait for into a few files, without making anybody load code for other pages. On a slow line,
 * each further file takes as long as a hundred kilobytes, and even from the device's cache, hundreds of files take longer
 * than the code in them. The files are:
 *
 *   react     React, which rarely changes between builds
 *   start     what the entry and Quorvi's own pages need
 *   common    what every page needs, or at least two of these: the shop's first page, a catalog, a form
 *   goods     what the shop's other screens share with the buyers' catalog: prices, offers, photos
 *   buyers    the rest of a store's catalog
 *   store     the rest of its designed online store
 *   form      the rest of its form for buyers
 *   windows   what buyers may open later, and the shop's first page needs at once
 *   sign-in   the rest of the shop's first page
 *   sale      what buyers may open later, and the till needs at once
 *   cloud     the code of the database, which changes as rarely as React
 *   till      everything else that is needed from the sign-in to the first sale
 */
function chooseFile(needs: (page: string, reach?: Reach) => boolean): string | null {
  if (needs(ENTRY)) return "start";
  const pages = [SHOP, STORE, FORM].filter((page) => needs(page));
  if (!needs(ROOT) && !pages.length && !TILL.some((page) => needs(page))) return null;
  // A file includes everything that its modules import, so the small part that Quorvi's plain pages need has to be in
  // the first file, too.
  if (OWN_PAGES.some((page) => needs(page, "later"))) return "start";
  if (needs(ROOT) || pages.length > 1) return "common";
  if (needs(FORM)) return "form";
  if (needs(BUYERS)) return needs(SHOP, "later") ? "goods" : "buyers";
  if (needs(STORE)) return "store";
  const isForBuyersToo = needs(BUYERS, "later") || needs(FORM, "later");
  if (needs(SHOP)) return isForBuyersToo ? "windows" : "sign-in";
  return isForBuyersToo ? "sale" : "till";
}

/** "first" means what a module needs before it runs, "later" also what it may load afterwards. */
type Reach = "first" | "later";

/** These modules stay out of the files, since each has to run only when it is asked for. */
const STARTING_POINTS = [ENTRY, ROOT, SHOP, BUYERS, STORE, FORM, ...TILL];

/** In this order: what one file includes can't be in the next ones. */
const FILES = [
  "react",
  "start",
  "common",
  "goods",
  "buyers",
  "store",
  "form",
  "windows",
  "sign-in",
  "sale",
  "cloud",
  "till",
];

const REACT = /[\\/]node_modules[\\/](react|react-dom|scheduler)[\\/]/;
const CLOUD = /[\\/]node_modules[\\/]@firebase[\\/](firestore|webchannel-wrapper)[\\/]/;

export function firstViewFiles(): Plugin {
  return {
    name: "quorvi:first-view-files",
    apply: "build",
    config({ root = process.cwd() }) {
      const known = new Map<string, Set<string>>();
      const findFile = (module: string, context: Rolldown.ChunkingContext) => {
        if (STARTING_POINTS.some((file) => module === join(root, file))) return null;
        if (REACT.test(module)) return "react";
        const file = chooseFile((page, reach = "first") => {
          const needed = known.get(page + reach) ?? findNeeded(join(root, page), reach, context);
          known.set(page + reach, needed);
          return needed.has(module);
        });
        return file === "till" && CLOUD.test(module) ? "cloud" : file;
      };
      const groups = FILES.map((file) => ({
        debugName: file,
        name: (module: string, context: Rolldown.ChunkingContext) => (findFile(module, context) === file ? file : null),
      }));
      // Raised because the files of the till and of the database are large on purpose.
      return { build: { chunkSizeWarningLimit: 1_000, rolldownOptions: { output: { codeSplitting: { groups } } } } };
    },
    transformIndexHtml: {
      order: "post",
      handler(_, { bundle, path }) {
        if (!bundle || path !== "/index.html") return [];
        const measure = (address: string) => {
          const file = bundle[address.slice(1)];
          return (file?.type === "chunk" ? file.code : file?.source)?.length ?? 0;
        };
        const listFiles = (name: string, pages: string[]) => {
          const files = listAssets(bundle, [ROOT, ...pages]);
          // A browser only loads a few files at a time. With the large ones first, the line stays busy while the small
          // ones wait for an answer.
          const content = files.sort((one, other) => measure(other) - measure(one)).join(" ");
          return { tag: "meta", attrs: { name, content }, injectTo: "head-prepend" } as const;
        };
        return [
          listFiles("quorvi-buyers-files", [BUYERS]),
          listFiles("quorvi-store-files", [STORE]),
          listFiles("quorvi-design-files", [DESIGN]),
          listFiles("quorvi-form-files", [FORM]),
          listFiles("quorvi-till-files", [SHOP, ...TILL]),
        ];
      },
    },
  };
}

function findNeeded(root: string, reach: Reach, context: Rolldown.ChunkingContext): Set<string> {
  const needed = new Set([root]);
  // The loop also visits the modules that are added while it runs.
  for (const module of needed) {
    const { importedIds = [], dynamicallyImportedIds = [], code } = context.getModuleInfo(module) ?? {};
    for (const imported of reach === "later" ? [...importedIds, ...dynamicallyImportedIds] : importedIds) {
      if (!ICON.test(imported)) needed.add(imported);
      if (ICONS.test(imported)) for (const icon of listIcons(code ?? "")) needed.add(join(imported, "../icons", icon));
    }
  }
  return needed;
}

/** The package of icons exports all of them from one file. */
const ICONS = /[\\/]lucide-react\.m?js$/;
const ICON = /[\\/]lucide-react[\\/].+[\\/]icons[\\/]/;

/** Lists the files of the icons that a module imports. For example, "Trash2" is in "trash-2.mjs". */
function listIcons(code: string): string[] {
  const [, names = ""] = /import\s*{([^}]*)}\s*from\s*["']lucide-react["']/.exec(code) ?? [];
  return names.split(",").map((name) => {
    const [imported = ""] = name.trim().split(/\s+as\s+/);
    const words = imported.replace(/Icon$/, "").match(/[A-Z][a-z]*|\d+/g) ?? [];
    return `${words.join("-").toLowerCase()}.mjs`;
  });
}
