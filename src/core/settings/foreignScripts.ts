import { appCheckSiteKey } from "./backendSettings";
import { metaSignup } from "./deploymentSettings";
import { boldScriptUrl, epaycoScriptUrl } from "./paymentSettings";

/**
 * Where scripts of other makers come from that run in our pages. What else those sites may do there stands in
 * `scripts/site/pagePolicy.ts`.
 */
export const signInScripts = ["https://apis.google.com"];

/**
 * The test by which Google tells people from programs. Beside it lies a whole framework that turns markup into a program: hence
 * not the folder.
 */
export const appCheckScripts = appCheckSiteKey
  ? ["https://www.google.com/recaptcha/enterprise.js", "https://www.gstatic.com/recaptcha/releases/"]
  : [];

/** Scripts of those payment gateways that open from a script. */
export const gatewayScripts = [
  ...(epaycoScriptUrl ? [new URL(epaycoScriptUrl).origin] : []),
  ...(boldScriptUrl ? [new URL(boldScriptUrl).origin] : []),
];

/** Where a store connects its number at WhatsApp. */
export const whatsAppSignUpScripts = [metaSignup.scriptUrl];

/** The tags of the networks where stores advertise. */
export const googleTagScripts = [
  "https://www.googletagmanager.com/gtag/",
  "https://www.googleadservices.com/pagead/",
  "https://googleads.g.doubleclick.net/pagead/",
  "https://www.google.com/pagead/",
];
export const metaTagScripts = ["https://connect.facebook.net/en_US/", "https://connect.facebook.net/signals/"];
export const tiktokTagScripts = ["https://analytics.tiktok.com/i18n/pixel/"];
