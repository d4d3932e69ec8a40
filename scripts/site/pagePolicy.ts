import { appCheckSiteKey, firebaseWebConfig, localBackend } from "../../src/core/settings/backendSettings";
import { envios99PortalUrl } from "../../src/core/settings/deploymentSettings";
import {
  appCheckScripts,
  gatewayScripts,
  googleTagScripts,
  metaTagScripts,
  signInScripts,
  tiktokTagScripts,
  whatsAppSignUpScripts,
} from "../../src/core/settings/foreignScripts";

/** What another site may do in our pages. */
interface Guest {
  for: string;
  scripts?: readonly string[];
  frames?: readonly string[];
  /** Where a form may lead. Browsers also stop one whose answer leads on to another site. */
  forms?: readonly string[];
}

const listSite = (address = "") => (address ? [new URL(address).origin] : []);
const signInPage = firebaseWebConfig.authDomain && `https://${firebaseWebConfig.authDomain}`;

/**
 * Advertisers stand here for all pages: a store's catalog on its own host has the same paths as the application on ours, and
 * hosting sends headers by path alone. Each page takes away what it has no use for, before anything else runs in it
 * (`src/fetchFirstPage.ts`), and a catalog what its store has no tag of (`useStoreScripts`).
 */
const GUESTS: Guest[] = [
  { for: "signing in with Google", scripts: signInScripts, frames: listSite(signInPage) },
  {
    for: "App Check",
    scripts: appCheckScripts,
    frames: appCheckSiteKey ? ["https://www.google.com/recaptcha/", "https://recaptcha.google.com/recaptcha/"] : [],
  },
  { for: "the carriers' portal", frames: listSite(envios99PortalUrl) },
  { for: "gateways that open from a script", scripts: gatewayScripts, frames: gatewayScripts, forms: gatewayScripts },
  { for: "a store's number at WhatsApp", scripts: whatsAppSignUpScripts, frames: ["https://www.facebook.com"] },
  {
    for: "a store's tag at Google",
    scripts: googleTagScripts,
    frames: ["https://www.googletagmanager.com", "https://td.doubleclick.net"],
  },
  {
    for: "a store's tag at Meta",
    scripts: metaTagScripts,
    frames: ["https://www.facebook.com"],
    forms: ["https://www.facebook.com/tr/"],
  },
  { for: "a store's tag at TikTok", scripts: tiktokTagScripts },
];

/** With the scripts that stand inside the page, by their hashes. */
export function writePagePolicy(inlineScripts: readonly string[], ownSockets: readonly string[] = []): string {
  const list = (right: "scripts" | "frames" | "forms") => GUESTS.flatMap((guest) => guest[right] ?? []);
  return writePolicy({
    "default-src": ["'self'"],
    "script-src": ["'self'", "'wasm-unsafe-eval'", ...inlineScripts, ...list("scripts")],
    // Receipts, charts and what stores write have their styles beside them.
    "style-src": ["'self'", "'unsafe-inline'"],
    // Stores have their pictures in many places, and the application reads them to scale and to print them.
    "img-src": ["'self'", "data:", "blob:", "https:", "http:"],
    "connect-src": ["'self'", "data:", "blob:", "https:", ...listSite(localBackend?.href), ...ownSockets],
    "media-src": ["'self'", "data:", "blob:"],
    "font-src": ["'self'", "data:"],
    "manifest-src": ["'self'", "blob:"],
    "frame-src": ["'self'", ...list("frames")],
    "form-action": ["'self'", ...list("forms")],
    // Nobody else shows our pages inside theirs, where a person might press what they don't see.
    "frame-ancestors": ["'self'"],
    "base-uri": ["'none'"],
    "object-src": ["'none'"],
  });
}

/** The application's own workers, some of which read files that strangers have sent. */
export const workerPolicy = writePolicy({ "script-src": ["'self'", "'wasm-unsafe-eval'"] });

/**
 * A store's own code runs in `frames/store-code.html`. As a document that our page writes into a frame it would have our
 * page's policy, and not run at all; here it runs apart from everything, and reaches nothing.
 */
export const storeCodePolicy = writePolicy({
  sandbox: ["allow-scripts"],
  "default-src": ["'none'"],
  "script-src": ["'unsafe-inline'"],
  "style-src": ["'unsafe-inline'"],
  "img-src": ["data:", "blob:"],
  "font-src": ["data:"],
  "form-action": ["'none'"],
  "base-uri": ["'none'"],
  "frame-ancestors": ["'self'"],
});

function writePolicy(directives: Record<string, readonly string[]>): string {
  return Object.entries(directives)
    .map(([name, sources]) => [name, ...new Set(sources)].join(" "))
    .join("; ");
}
