import { join } from "node:path";
import type { Plugin, Rolldown } from "vite";
import { listAssets } from "./builtAssets.ts";

const ENTRY = "src/main.ts";
const ROOT = "src/shell/App.tsx";
const SHOP = "src/shell/AppShell.tsx";
const BUYERS = "src/shell/BuyersPage.tsx";
/** Has all that the buyers' catalog has, and draws it otherwise. */
const STORE = "src/shell/OnlineStorePage.tsx";
/** What a store's own host shows of it, when the catalog says so. */
const DESIGN = "src/online-store/storefront/PremiumStorefrontPage.tsx";
const FORM = "src/catalog/customerForm/PublicCustomerFormPage.tsx";
/** What stands open when somebody who works here comes back: the account, its profiles, the layout and the till. */
const TILL = ["AccountServices", "profiles/ProfileLockScreen", "layout/MainLayout", "layout/tabs/PosTab"].map(
  (name) => `src/shell/${name}.tsx`,
);
const OWN_PAGES = ["Landing", "Privacy", "Beta"].map((name) => `src/marketing/Quorvi${name}Page.ts`);

/**
 * On a slow line each further file costs as much time as a hundred kilobytes, and also from the device's own copy hundreds
 * of files take longer than the code in them. What people wait for comes in a few, and whoever opens another page waits for
 * none of it in vain:
 *
 *   react     hardly ever another one in the next build
 *   start     what the entry needs, and with it Quorvi's own pages
 *   common    what every page needs, or two of these: the shop's first one, a catalog, a form
 *   goods     what the shop's further screens share with its buyers: prices, offers, photos
 *   buyers    a store's catalog
 *   store     its designed online store
 *   form      what a store asks its buyers
 *   windows   what buyers may open later, and the shop's first page has at once
 *   sign-in   the rest of that page
 *   sale      what buyers may open later, and the till has at once
 *   cloud     the database's own code: as rarely another one as React
 *   till      all else that stands between the sign-in and the first sale
 */
function chooseFile(needs: (page: string, reach?: Reach) => boolean): string | null {
  if (needs(ENTRY)) return "start";
  const pages = [SHOP, STORE, FORM].filter((page) => needs(page));
  if (!needs(ROOT) && !pages.length && !TILL.some((page) => needs(page))) return null;
  // A file takes along what its modules import: the little that Quorvi's plain pages need too can't be left out.
  if (OWN_PAGES.some((page) => needs(page, "later"))) return "start";
  if (needs(ROOT) || pages.length > 1) return "common";
  if (needs(FORM)) return "form";
  if (needs(BUYERS)) return needs(SHOP, "later") ? "goods" : "buyers";
  if (needs(STORE)) return "store";
  const isForBuyersToo = needs(BUYERS, "later") || needs(FORM, "later");
  if (needs(SHOP)) return isForBuyersToo ? "windows" : "sign-in";
  return isForBuyersToo ? "sale" : "till";
}

/** What a module needs before it runs, or also what it may load later. */
type Reach = "first" | "later";

/** Each runs when it is asked for, and not with the others of its file. */
const STARTING_POINTS = [ENTRY, ROOT, SHOP, BUYERS, STORE, FORM, ...TILL];

/** What one takes along can't be in the next. */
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
      // The till and the cloud are large on purpose.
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
          // A browser asks for so many at a time. The large ones keep the line busy while the small ones wait for an answer.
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
  // A set's loop goes on with what is added meanwhile.
  for (const module of needed) {
    const { importedIds = [], dynamicallyImportedIds = [], code } = context.getModuleInfo(module) ?? {};
    for (const imported of reach === "later" ? [...importedIds, ...dynamicallyImportedIds] : importedIds) {
      if (!ICON.test(imported)) needed.add(imported);
      if (ICONS.test(imported)) for (const icon of listIcons(code ?? "")) needed.add(join(imported, "../icons", icon));
    }
  }
  return needed;
}

/** The icons' package names all of them in one file. */
const ICONS = /[\\/]lucide-react\.m?js$/;
const ICON = /[\\/]lucide-react[\\/].+[\\/]icons[\\/]/;

/** The files of those that a module imports: "Trash2" is in "trash-2.mjs". */
function listIcons(code: string): string[] {
  const [, names = ""] = /import\s*{([^}]*)}\s*from\s*["']lucide-react["']/.exec(code) ?? [];
  return names.split(",").map((name) => {
    const [imported = ""] = name.trim().split(/\s+as\s+/);
    const words = imported.replace(/Icon$/, "").match(/[A-Z][a-z]*|\d+/g) ?? [];
    return `${words.join("-").toLowerCase()}.mjs`;
  });
}
