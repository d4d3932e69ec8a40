import { type Fields, isRecord, toFields } from "../../core/rules/cloudValues";
import { asArray, firstText, sanitizePlainText } from "../../core/rules/text";

/** Finds the photos in a published catalog. Stores have named these fields in many ways over the years. */

/** The fields for photos of products, variants and add-ons. The first one contains what buyers see first. */
const MEDIA_FIELDS = [
  "image",
  "imageUrl",
  "images",
  "imageUrls",
  "thumbnail",
  "thumbnailUrl",
  "thumb",
  "thumbUrl",
  "photo",
  "photoUrl",
  "photos",
  "photoUrls",
  "cover",
  "coverUrl",
  "coverImage",
  "coverImageUrl",
  "mainImage",
  "mainImageUrl",
  "media",
  "gallery",
  "galleryImages",
];

const ADDRESS_FIELDS = ["url", "src", "href", "image", "imageUrl", "photo", "photoUrl", "thumbnail", "thumbnailUrl"];

const MEDIA_KEY = /(images?|photos?|thumbnail|logo|cover|banner|media|src)(urls?)?$/i;

const MAX_DEPTH = 10;

interface CatalogMedia {
  /** The addresses of all photos, the most important first. */
  mediaUrls: string[];
  /** The address of each product's first photo. */
  requiredMediaUrls: string[];
}

export function collectCatalogMediaUrls(catalog: Fields, origin: string): CatalogMedia {
  const products = listCatalogProducts(catalog).map((product) => collectProductMediaUrls(product, origin));
  const required = new Set(products.flatMap((photos) => photos.slice(0, 1)));
  const others = new Set<string>();
  visit(catalog, { found: others, visited: new Set(), origin });
  return {
    mediaUrls: [...new Set([...required, ...products.flat(), ...others])],
    requiredMediaUrls: [...required],
  };
}

/** Lists each product once, because some catalogs contain them in several places. */
function listCatalogProducts(catalog: Fields): Fields[] {
  const places = [catalog, toFields(catalog.catalog), toFields(catalog.store)];
  const entries = places.flatMap(({ products, items }) => [
    ...asArray(products as unknown[]),
    ...asArray(items as unknown[]),
  ]);
  const keys = new Set<string>();
  return [...new Set(entries.filter(isRecord))].filter((product) => {
    const key = sanitizePlainText(firstText(product.id, product.productId, product.sku, product.name), 180);
    if (keys.has(key)) return false;
    if (key) keys.add(key);
    return true;
  });
}

function collectProductMediaUrls(product: Fields, origin: string): string[] {
  const found = new Set<string>();
  const parts = ["variants", "options", "addons", "addOns"].flatMap((name) => asArray(product[name] as unknown[]));
  for (const record of [product, ...parts.filter(isRecord)]) {
    for (const field of MEDIA_FIELDS) collectFromMediaField(record[field], found, origin);
  }
  return [...found];
}

function collectFromMediaField(value: unknown, found: Set<string>, origin: string, ancestors: unknown[] = []): void {
  if (typeof value === "string") addMediaUrl(value, found, origin);
  if (typeof value !== "object" || value === null || ancestors.includes(value)) return;
  const inner = Array.isArray(value) ? value : ADDRESS_FIELDS.map((field) => (value as Fields)[field]);
  for (const part of inner) collectFromMediaField(part, found, origin, [...ancestors, value]);
}

interface Search {
  found: Set<string>;
  visited: Set<unknown>;
  origin: string;
}

/** Collects all texts in fields whose name suggests a picture, and in lists with such a name. */
function visit(value: unknown, search: Search, key = "", depth = 0, isInMedia = false): void {
  if (depth >= MAX_DEPTH) return;
  if (typeof value === "string" && (isInMedia || MEDIA_KEY.test(key))) addMediaUrl(value, search.found, search.origin);
  if (typeof value !== "object" || value === null || search.visited.has(value)) return;
  search.visited.add(value);
  if (Array.isArray(value)) {
    for (const item of value) visit(item, search, key, depth + 1, isInMedia || MEDIA_KEY.test(key));
  } else {
    for (const [name, member] of Object.entries(value)) visit(member, search, name, depth + 1, isInMedia);
  }
}

/** Adds an address. Pictures that are stored in the record itself needn't be loaded, so they are skipped. */
function addMediaUrl(text: string, found: Set<string>, origin: string): void {
  const address = text.trim();
  if (!address || !URL.canParse(address, origin)) return;
  const { protocol, href } = new URL(address, origin);
  if (/^https?:$/.test(protocol)) found.add(href);
}
