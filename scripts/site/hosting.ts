import { createHash } from "node:crypto";
import { readFileSync } from "node:fs";
import type { IncomingMessage, ServerResponse } from "node:http";
import { resolve } from "node:path";
import type { Plugin, ResolvedConfig } from "vite";
import { nameMakers } from "../../backend/rules/nameMakers.ts";
import { functionsRegion } from "../../src/core/settings/functionsRegion.ts";
import { importSource } from "./importSource.ts";

/** Lies beside the files that it describes, so that no deployment has another build's hashes. */
const HOSTING_FILE = "firebase.json";
/** Names the project that the site was made for: a deployment goes there and nowhere else. */
const PROJECT_FILE = ".firebaserc";
/** Who may read and write what in the project, and by what it is found there. They go along with the site that needs them. */
const DATA_FILES = ["firestore.rules", "firestore.indexes.json", "storage.rules"];
/** `npm run build:functions` writes them beside the site. */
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
 * What Firebase Hosting sends with the site's files. The development server and the tests' one send the same, so that a page
 * which breaks the policy fails there first.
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
      // The pages are written before.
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
      // Before anybody answers.
      order: "pre",
      async handler({ middlewares }) {
        const policies = await loadPolicies();
        // Vite writes scripts of its own into the page, and tells it of changes.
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

/** What stores have published, and what gateways tell of payments: a function looks after it (`cloud/site`). */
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
    // Every address is the application's. A file that isn't there must not look like a page: phones would save it as the APK.
    { source: "!/@(assets|downloads|frames|live-updates|ocr|__quorvi)/**", destination: "/index.html" },
  ],
};

interface Policies {
  pagePolicy: string;
  workerPolicy: string;
  storeCodePolicy: string;
}

/** No header stands in two rules that meet: which of them counts is nowhere promised. */
function listHeaders({ pagePolicy, workerPolicy, storeCodePolicy }: Policies): HeaderRule[] {
  const newest = "no-cache";
  return [
    describeRule("**", {
      "X-Content-Type-Options": "nosniff",
      "Referrer-Policy": "strict-origin-when-cross-origin",
    }),
    // Their names change with their content.
    describeRule("/assets/**", {
      "Cache-Control": "public, max-age=31536000, immutable",
      "Content-Security-Policy": workerPolicy,
    }),
    describeRule("/frames/**", { "Cache-Control": newest, "Content-Security-Policy": storeCodePolicy }),
    // Firebase's own pages for signing in lie under "__", and under "__quorvi" files of stores, which come with a policy of their own.
    describeRule("!/@(assets|frames|__|__quorvi)/**", {
      "Cache-Control": newest,
      "Content-Security-Policy": pagePolicy,
      "Permissions-Policy": "camera=(self), geolocation=(self), microphone=(self)",
    }),
    // The Android application asks from an address of its own.
    describeRule("/downloads/android-apk.json", { "Access-Control-Allow-Origin": "*" }),
  ];
}

const describeRule = (source: string, headers: Record<string, string>): HeaderRule => ({
  source,
  headers: Object.entries(headers).map(([key, value]) => ({ key, value })),
});

/** As the policy names them. Data for search engines stands in such elements too, and doesn't run. */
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

/** Of hosting's patterns the kinds that are used above. */
export function covers(source: string, path: string): boolean {
  const pattern = source.replace(/[!@]/g, "").replace(/\*+|\./g, (sign) => SIGNS[sign] ?? sign);
  return new RegExp(`^${pattern}$`).test(path) !== source.startsWith("!");
}
