import { createHash } from "node:crypto";
import { readFileSync } from "node:fs";
import type { IncomingMessage, ServerResponse } from "node:http";
import { resolve } from "node:path";
import type { Plugin, ResolvedConfig } from "vite";
import { functionsRegion } from "../../src/core/settings/functionsRegion.ts";
import { importSource } from "./importSource.ts";
import { nameMakers } from "./nameMakers.ts";

/** Stored beside the files that it describes, so that a deployment never has the hashes of another build. */
const HOSTING_FILE = "firebase.json";
/** Names the project that the site was built for, so that it can't be deployed to another one. */
const PROJECT_FILE = ".firebaserc";
/** The rights and indexes of the project's data. They are deployed together with the site that needs them. */
const DATA_FILES = ["firestore.rules", "firestore.indexes.json", "storage.rules"];
/** The folder beside the site into which `npm run build:functions` writes the functions. */
const FUNCTIONS_FOLDER = "functions";
const PROJECT = {
  functions: [{ source: FUNCTIONS_FOLDER, runtime: "nodejs22" }],
  firestore: { rules: "firestore.rules", indexes: "firestore.indexes.json", location: functionsRegion },
  storage: { rules: "storage.rules" },
};

interface HeaderRule {
  source: string;
  headers: { key: string; value: string }[];
}

/**
 * Writes the headers that Firebase Hosting sends with the site's files. The servers for development and tests send the
 * same ones, so that a page which breaks the policy fails there first.
 */
export function hosting(): Plugin {
  let config: ResolvedConfig;
  const loadPolicies = () => importSource<typeof import("./pagePolicy.ts")>("scripts/site/pagePolicy.ts", config);
  const settingsFile = "src/core/settings/deploymentSettings.ts";
  const loadSettings = () =>
    importSource<typeof import("../../src/core/settings/deploymentSettings.ts")>(settingsFile, config);
  return {
    name: "quorvi:hosting",
    configResolved(resolved) {
      config = resolved;
    },
    generateBundle: {
      // Runs last, when the pages have been written.
      order: "post",
      async handler(_, bundle) {
        const pages = Object.values(bundle).filter((file) => file.fileName.endsWith(".html"));
        const hashes = pages.flatMap((page) => (page.type === "asset" ? hashInlineScripts(String(page.source)) : []));
        const policies = await loadPolicies();
        const headers = listHeaders({ ...policies, pagePolicy: policies.writePagePolicy(hashes) });
        const source = JSON.stringify({ hosting: { ...SITE, headers }, ...PROJECT }, null, 2);
        this.emitFile({ type: "asset", fileName: HOSTING_FILE, source });
        const projects = { default: config.env.VITE_FIREBASE_PROJECT_ID };
        this.emitFile({ type: "asset", fileName: PROJECT_FILE, source: JSON.stringify({ projects }) });
        const { developerEmails } = await loadSettings();
        for (const fileName of DATA_FILES) {
          const text = readFileSync(resolve(config.root, fileName), "utf8");
          const source = fileName.endsWith(".rules") ? nameMakers(text, developerEmails) : text;
          this.emitFile({ type: "asset", fileName, source });
        }
      },
    },
    configureServer: {
      // Runs before other handlers can answer a request.
      order: "pre",
      async handler({ middlewares }) {
        const policies = await loadPolicies();
        // During development, Vite adds its own scripts to the page and reports changes through a socket.
        const pagePolicy = policies.writePagePolicy(["'unsafe-inline'"], ["ws:"]);
        middlewares.use(sendHeaders(listHeaders({ ...policies, pagePolicy })));
      },
    },
    configurePreviewServer: {
      order: "pre",
      handler({ middlewares }) {
        const file = readFileSync(resolve(config.root, config.build.outDir, HOSTING_FILE), "utf8");
        middlewares.use(sendHeaders(JSON.parse(file).hosting.headers));
      },
    },
  };
}

/** Addresses that a function answers (`cloud/site`): what stores have published, and notices of payment gateways. */
const SERVED = [
  "/__quorvi/catalog-snapshots/**",
  "/manifest.catalog.webmanifest",
  "/@(meta|google)/*/*.csv",
  "/gateway-notices/**",
];

export const SITE = {
  public: ".",
  ignore: [HOSTING_FILE, PROJECT_FILE, ...DATA_FILES, `${FUNCTIONS_FOLDER}/**`, ".firebase/**"],
  rewrites: [
    ...SERVED.map((source) => ({ source, function: { functionId: "site", region: functionsRegion } })),
    // All other addresses open the application, except those of files: a missing file must not be answered with a page,
    // which phones would save as the APK.
    { source: "!/@(assets|downloads|frames|live-updates|ocr|__quorvi)/**", destination: "/index.html" },
  ],
};

interface Policies {
  pagePolicy: string;
  workerPolicy: string;
  storeCodePolicy: string;
}

/** No header is set by two rules that can match the same address, since it isn't defined which one would win. */
function listHeaders({ pagePolicy, workerPolicy, storeCodePolicy }: Policies): HeaderRule[] {
  const newest = "no-cache";
  return [
    describeRule("**", {
      "X-Content-Type-Options": "nosniff",
      "Referrer-Policy": "strict-origin-when-cross-origin",
    }),
    // These files get a new name whenever their contents change.
    describeRule("/assets/**", {
      "Cache-Control": "public, max-age=31536000, immutable",
      "Content-Security-Policy": workerPolicy,
    }),
    describeRule("/frames/**", { "Cache-Control": newest, "Content-Security-Policy": storeCodePolicy }),
    // Left out are "__", with Firebase's own pages for signing in, and "__quorvi", where files of stores have a policy
    // of their own.
    describeRule("!/@(assets|frames|__|__quorvi)/**", {
      "Cache-Control": newest,
      "Content-Security-Policy": pagePolicy,
      "Permissions-Policy": "camera=(self), geolocation=(self), microphone=(self)",
    }),
    // The Android application requests this file from another origin.
    describeRule("/downloads/android-apk.json", { "Access-Control-Allow-Origin": "*" }),
  ];
}

const describeRule = (source: string, headers: Record<string, string>): HeaderRule => ({
  source,
  headers: Object.entries(headers).map(([key, value]) => ({ key, value })),
});

/**
 * Returns the hashes of a page's inline scripts in the form that the policy needs. Data for search engines is in such
 * elements, too, but doesn't run.
 */
export function hashInlineScripts(page: string): string[] {
  const scripts = page.matchAll(/<script(?![^>]*\s(?:src|type="application\/ld\+json"))[^>]*>([\s\S]*?)<\/script>/g);
  return [...scripts].map(([, code = ""]) => `'sha256-${createHash("sha256").update(code).digest("base64")}'`);
}

function sendHeaders(rules: HeaderRule[]) {
  return (request: IncomingMessage, response: ServerResponse, next: () => void) => {
    const [path = "/"] = (request.url ?? "/").split("?");
    for (const { source, headers } of rules) {
      if (covers(source, path)) for (const { key, value } of headers) response.setHeader(key, value);
    }
    next();
  };
}

const SIGNS: Record<string, string> = { "**": ".*", "*": "[^/]*", ".": "\\." };

/** Returns whether a pattern matches a path. Only the kinds of pattern that are used above are supported. */
export function covers(source: string, path: string): boolean {
  const pattern = source.replace(/[!@]/g, "").replace(/\*+|\./g, (sign) => SIGNS[sign] ?? sign);
  return new RegExp(`^${pattern}$`).test(path) !== source.startsWith("!");
}
