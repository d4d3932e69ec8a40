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

/** What another site is allowed to do in our pages. */
interface Guest {
  for: string;
  scripts?: readonly string[];
  frames?: readonly string[];
  /** Addresses that forms may be sent to. Browsers also block a form whose answer redirects to another site. */
  forms?: readonly string[];
}

const listSite = (address = "") => (address ? [new URL(address).origin] : []);
const signInPage = firebaseWebConfig.authDomain && `https://${firebaseWebConfig.authDomain}`;

/**
 * The other sites that our pages use. Advertisers are allowed on all pages, since headers depend on the path alone, and
 * a catalog on a store's own host has the same paths as the application on ours. So each page removes the rights that
 * it doesn't need before anything else runs (`src/fetchFirstPage.ts`), and a catalog those for which its store has no
 * tag (`useStoreScripts`).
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

/** Writes the policy of the site's pages. Scripts within a page are allowed by their hashes. */
export function writePagePolicy(inlineScripts: readonly string[], ownSockets: readonly string[] = []): string {
  const list = (right: "scripts" | "frames" | "forms") => GUESTS.flatMap((guest) => guest[right] ?? []);
  return writePolicy({
    "default-src": ["'self'"],
    "script-src": ["'self'", "'wasm-unsafe-eval'", ...inlineScripts, ...list("scripts")],
    // Receipts, charts and the texts of stores contain styles.
    "style-src": ["'self'", "'unsafe-inline'"],
    // Stores have pictures on many sites, and the application reads them to scale and print them.
    "img-src": ["'self'", "data:", "blob:", "https:", "http:"],
    "connect-src": ["'self'", "data:", "blob:", "https:", ...listSite(localBackend?.href), ...ownSockets],
    "media-src": ["'self'", "data:", "blob:"],
    "font-src": ["'self'", "data:"],
    "manifest-src": ["'self'", "blob:"],
    "frame-src": ["'self'", ...list("frames")],
    "form-action": ["'self'", ...list("forms")],
    // Other sites can't show our pages inside theirs, where people might press something that they don't see.
    "frame-ancestors": ["'self'"],
    "base-uri": ["'none'"],
    "object-src": ["'none'"],
  });
}

/** The policy of the application's own workers, some of which read files from strangers. */
export const workerPolicy = writePolicy({ "script-src": ["'self'", "'wasm-unsafe-eval'"] });

/**
 * The policy of `frames/store-code.html`, in which a store's own code runs. It is a separate page because a document
 * that our page writes into a frame would have our page's policy, and the code wouldn't run at all. In this page it is
 * isolated from everything.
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
