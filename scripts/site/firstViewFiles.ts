import { join } from "node:path";
import type { Plugin, Rolldown } from "vite";
import { listAssets } from "./builtAssets.ts";

const ENTRY = "src/main.ts";
const ROOT = "src/shell/App.tsx";
const SHOP = "src/shell/AppShell.tsx";
const BUYERS = "src/shell/BuyersPage.tsx";
const FORM = "src/catalog/customerForm/PublicCustomerFormPage.tsx";
const OWN_PAGES = ["Landing", "Privacy", "Beta"].map((name) => `src/marketing/Quorvi${name}Page.ts`);

/**
 * On a slow line each further file costs as much time as a hundred kilobytes. What a store's buyers wait for comes in a few,
 * and whoever opens another page waits for none of it in vain:
 *
 *   react     hardly ever another one in the next build
 *   start     what the entry needs, and with it Quorvi's own pages
 *   common    what every page needs, or two of these: the shop's first one, a catalog, a form
 *   goods     what the shop's further screens share with its buyers: prices, offers, photos
 *   buyers    a store's catalog
 *   form      what a store asks its buyers
 */
function chooseFile(needs: (page: string, reach?: Reach) => boolean): string | null {
  if (needs(ENTRY)) return "start";
  if (![ROOT, BUYERS, FORM].some((page) => needs(page))) return null;
  // A file takes along what its modules import: the little that Quorvi's plain pages need too can't be left out.
  if (OWN_PAGES.some((page) => needs(page, "later"))) return "start";
  if (needs(ROOT) || needs(SHOP) || (needs(FORM) && needs(BUYERS))) return "common";
  if (needs(FORM)) return "form";
  return needs(SHOP, "later") ? "goods" : "buyers";
}

/** What a module needs before it runs, or also what it may load later. */
type Reach = "first" | "later";

/** Each runs when it is asked for, and not with the others of its file. */
const STARTING_POINTS = [ENTRY, ROOT, SHOP, BUYERS, FORM];

const REACT = /[\\/]node_modules[\\/](react|react-dom|scheduler)[\\/]/;

export function firstViewFiles(): Plugin {
  return {
    name: "quorvi:first-view-files",
    apply: "build",
    config({ root = process.cwd() }) {
      const known = new Map<string, Set<string>>();
      const findFile = (module: string, context: Rolldown.ChunkingContext) => {
        if (STARTING_POINTS.some((file) => module === join(root, file))) return null;
        if (REACT.test(module)) return "react";
        return chooseFile((page, reach = "first") => {
          const needed = known.get(page + reach) ?? findNeeded(join(root, page), reach, context);
          known.set(page + reach, needed);
          return needed.has(module);
        });
      };
      // What one file takes along can't be in the next.
      const groups = ["react", "start", "common", "goods", "buyers", "form"].map((file) => ({
        debugName: file,
        name: (module: string, context: Rolldown.ChunkingContext) => (findFile(module, context) === file ? file : null),
      }));
      return { build: { rolldownOptions: { output: { codeSplitting: { groups } } } } };
    },
    transformIndexHtml: {
      order: "post",
      handler(_, { bundle, path }) {
        if (!bundle || path !== "/index.html") return [];
        const measure = (address: string) => {
          const file = bundle[address.slice(1)];
          return (file?.type === "chunk" ? file.code : file?.source)?.length ?? 0;
        };
        const listFiles = (name: string, page: string) => {
          const files = listAssets(bundle, [ROOT, page]);
          // A browser asks for so many at a time. The large ones keep the line busy while the small ones wait for an answer.
          const content = files.sort((one, other) => measure(other) - measure(one)).join(" ");
          return { tag: "meta", attrs: { name, content }, injectTo: "head-prepend" } as const;
        };
        return [listFiles("quorvi-buyers-files", BUYERS), listFiles("quorvi-form-files", FORM)];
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
