/**
 * What differs from one deployment of Quorvi to the next. The defaults serve development on one machine. Each setting is
 * read by its full name: scripts inside the page use some of them, and would otherwise carry the whole environment. The
 * local backend runs without a build, where there is none: it has the defaults.
 */

/** Every store has an address of its own under this domain, such as `laesquina.quorvi.localhost`. */
export const productDomain = import.meta.env?.VITE_PRODUCT_DOMAIN || "quorvi.localhost";

/** Its first page. Development has it at a port of the machine, which phones beside it know by its number alone. */
export const productAddress = import.meta.env?.VITE_PRODUCT_ADDRESS || `https://${productDomain}`;

const localBackendUrl = import.meta.env?.VITE_LOCAL_BACKEND_URL;

/** The Firebase project that the site was built for. Empty with a local backend, whatever project is named beside it. */
export const deployedProjectId = (!localBackendUrl && import.meta.env?.VITE_FIREBASE_PROJECT_ID) || "";

/** Where the cloud project itself serves the site. */
export const hostingDomain =
  import.meta.env?.VITE_HOSTING_DOMAIN ||
  (deployedProjectId ? `${deployedProjectId}.web.app` : "quorvi-local.localhost");

/** The Android application that belongs to this deployment. */
export const androidPackageId = import.meta.env?.VITE_ANDROID_PACKAGE_ID || "app.quorvi.local";

/** Hosts whose first page is the marketing page; on any other, a store's. */
export const marketingHosts: readonly string[] = [
  productDomain,
  `www.${productDomain}`,
  hostingDomain,
  "localhost",
  "127.0.0.1",
];

export const supportEmail = import.meta.env?.VITE_SUPPORT_EMAIL || `soporte@${productDomain}`;

/** The address to which buyers report a catalog that cheats them. */
export const abuseReportEmail = import.meta.env?.VITE_ABUSE_REPORT_EMAIL || supportEmail;

/** The address in the records of people whose account has none. */
export const placeholderEmail = import.meta.env?.VITE_PLACEHOLDER_EMAIL || `sin-correo@${productDomain}`;

/** The support line's chat, for buyers of a store that has given no number. Without one they are offered no chat. */
export const supportWhatsAppUrl = import.meta.env?.VITE_SUPPORT_WHATSAPP_URL ?? "";

/**
 * Whether each store has a host of its own below the product's domain, as in development. Firebase Hosting answers only for hosts that it
 * was told one by one: a project has them once something before it takes in all of them.
 */
export const hasStoreHosts = import.meta.env?.VITE_STORE_HOSTS === "yes" || !deployedProjectId;

/** Where a store looks after what it sends with 99Envios. The local backend has such pages too. */
export const envios99PortalUrl =
  import.meta.env?.VITE_ENVIOS99_PORTAL_URL || (localBackendUrl ? `${localBackendUrl}/sample-carriers` : "");

/**
 * The marketplace that the local backend plays, in development alone. Only with it may a seller be sent to a page without
 * https, and come back to one.
 */
export const localMarketplaceUrl = localBackendUrl ? `${localBackendUrl}/sample-marketplace` : "";

/** Where Colombian sellers allow Quorvi to look after their stock on Mercado Libre. */
export const mercadoLibreAuthorizationHost =
  import.meta.env?.VITE_MERCADO_LIBRE_AUTHORIZATION_HOST || "auth.mercadolibre.com.co";

/** Where they publish a new listing. */
export const mercadoLibrePublishUrl =
  import.meta.env?.VITE_MERCADO_LIBRE_PUBLISH_URL || localMarketplaceUrl || "https://www.mercadolibre.com.co/publicar";

/**
 * Where a store connects its number at WhatsApp: Meta's script, and the sites whose windows may tell our page what came of it. The
 * local backend plays both.
 */
export const metaSignup: { scriptUrl: string; origins: readonly string[] } = localBackendUrl
  ? { scriptUrl: `${localBackendUrl}/sample-meta/sdk.js`, origins: [localBackendUrl] }
  : {
      scriptUrl: "https://connect.facebook.net/es_LA/sdk.js",
      origins: ["https://www.facebook.com", "https://web.facebook.com"],
    };

/** Carriers want an address for every recipient: this one stands in where a customer has none. */
export const fallbackRecipientEmail = import.meta.env?.VITE_FALLBACK_RECIPIENT_EMAIL || placeholderEmail;

/** A folder of pictures named after the carriers, such as `tcc.png`. Without it their initials are shown. */
export const carrierLogosUrl = import.meta.env?.VITE_CARRIER_LOGOS_URL ?? "";

/** Where Google keeps the pictures of Google Sites pages. */
export const googleSitesImageHost = import.meta.env?.VITE_GOOGLE_SITES_IMAGE_HOST || "lh3.googleusercontent.com";

/** Where people join the test of the Android application, and where they find it once it is public. */
export const testersGroupUrl = import.meta.env?.VITE_TESTERS_GROUP_URL || `${productAddress}/beta`;
export const testersGroupEmail = import.meta.env?.VITE_TESTERS_GROUP_EMAIL || `beta@${productDomain}`;
export const playTestUrl = import.meta.env?.VITE_PLAY_TEST_URL || `${productAddress}/beta`;
export const playListingUrl = import.meta.env?.VITE_PLAY_LISTING_URL || `${productAddress}/beta`;

/** What a delivery platform tells restaurants about connecting their own software. */
export const aggregatorHelpUrl = import.meta.env?.VITE_AGGREGATOR_HELP_URL || `${productAddress}/ayuda/agregadores`;

/** Links to a place by its Plus Code lead to this site. */
export const plusCodeDomain = import.meta.env?.VITE_PLUS_CODE_DOMAIN || "plus.codes";

/** Tells people how to find the Plus Code of a place. */
export const plusCodeHelpUrl =
  import.meta.env?.VITE_PLUS_CODE_HELP_URL || "https://support.google.com/maps/answer/7047426?hl=es-419";

/** Finds an address or a pair of coordinates on a map, given as `query`. */
export const mapSearchUrl = import.meta.env?.VITE_MAP_SEARCH_URL || "https://www.google.com/maps/search/?api=1";

/** A service that fetches a public picture and gives it back in another size or form. Without it, pictures stay as they are. */
export const imageProxyUrl = import.meta.env?.VITE_IMAGE_PROXY_URL ?? "";

/** Whose accounts may open the makers' back office, as a list with commas. */
export const developerEmails = readList(import.meta.env?.VITE_DEVELOPER_EMAILS);

/** The stores that try out the designed online store, by the names in their addresses. */
export const premiumStorePilotSlugs = readList(import.meta.env?.VITE_PREMIUM_STORE_PILOT_SLUGS);

/** Where electronic invoices are made, at a service that is being tried out. The local backend stands in for it. */
export const electronicInvoiceEndpoint =
  import.meta.env?.VITE_ELECTRONIC_INVOICE_ENDPOINT ||
  (localBackendUrl ? `${localBackendUrl}/sample-invoices/apinvoice.php` : "");

/** The stores whose people may try it, by the names in their addresses. */
export const electronicInvoicePilotStoreSlugs = readList(import.meta.env?.VITE_ELECTRONIC_INVOICE_PILOT_SLUGS);

/* @__NO_SIDE_EFFECTS__ */
function readList(setting = ""): readonly string[] {
  return setting
    .toLowerCase()
    .split(",")
    .map((entry) => entry.trim())
    .filter(Boolean);
}
