/** What differs from one deployment of Quorvi to the next. The defaults serve development on one machine. */

/** Every store has an address of its own under this domain, such as `laesquina.quorvi.localhost`. */
export const productDomain = import.meta.env.VITE_PRODUCT_DOMAIN || "quorvi.localhost";

export const productAddress = `https://${productDomain}`;

/** Where the cloud project itself serves the site. */
export const hostingDomain = import.meta.env.VITE_HOSTING_DOMAIN || "quorvi-local.localhost";

/** Hosts whose first page is the marketing page; on any other, a store's. */
export const marketingHosts: readonly string[] = [
  productDomain,
  `www.${productDomain}`,
  hostingDomain,
  "localhost",
  "127.0.0.1",
];

export const supportEmail = import.meta.env.VITE_SUPPORT_EMAIL || `soporte@${productDomain}`;
