import type {
  CatalogImportAddon,
  CatalogImportReviewItem,
  CatalogImportVariant,
} from "../../src/inventory/import/importResult";
import { createImportId, normalizeMatchText } from "../../src/inventory/import/importText";
import { resolveAddress, type SchemaRecord } from "./readPage";
import { isOfType, listRecords, readImages, readLine, readLines, readPrice } from "./schemaValues";

export type EvidenceSource = "json-ld" | "microdata" | "open-graph";

export interface ProductPlace {
  pageUrl: string;
  source: EvidenceSource;
  /** The sections of the menu or catalog that the product is in. */
  category: string;
}

const CURRENCIES = ["COP", "USD", "EUR"] as const;
type Currency = (typeof CURRENCIES)[number];

/** Returns undefined for a thing without a name. */
export function readProduct(record: SchemaRecord, place: ProductPlace): CatalogImportReviewItem | undefined {
  const name = readLine(record.name);
  if (!name) return undefined;
  const offers = readOffers(record.offers);
  const variants = readVariants(record, offers, name, place.pageUrl);
  const currency = offers.find((offer) => offer.currency)?.currency ?? readVariantCurrency(record) ?? "COP";
  const isKnownCurrency = CURRENCIES.includes(currency as Currency);
  const prices = isKnownCurrency ? [...new Set(offers.map(({ price }) => price).filter(Boolean))] : [];
  const price = Math.min(...(prices.length ? prices : listPrices(variants, isKnownCurrency)));
  const sourceUrl = resolveAddress(record.url, place.pageUrl) || place.pageUrl;
  const images = readImages(record.image, place.pageUrl);
  const confidence = place.source !== "open-graph" && price > 0 ? "high" : "medium";
  return {
    importId: createImportId("web-product"),
    // The name is part of the key, since some pages give all their products the same address.
    sourceKey: `${sourceUrl.slice(0, 480)}#${normalizeMatchText(name).slice(0, 110)}`,
    sourceUrl,
    name,
    description: readLines(record.description),
    price,
    currency: isKnownCurrency ? (currency as Currency) : "COP",
    sku: readLine(record.sku || record.mpn || offers[0]?.sku, 120),
    barcode: readBarcode(record),
    category: readLine(record.category) || place.category,
    image: images[0] ?? "",
    images,
    variants,
    addons: readAddons(record.menuAddOn),
    confidence,
    selected: true,
    requiresReview: confidence !== "high",
    evidence: [{ source: place.source, detail: describeSource(place), confidence }],
    ...(variants.length === 0 && prices.length > 1 && { priceConflicts: prices, requiresReview: true }),
  };
}

function describeSource({ pageUrl }: ProductPlace): string {
  const { host, pathname } = new URL(pageUrl);
  return `Datos que ${host}${pathname} publica para los buscadores`;
}

const BARCODES = ["gtin13", "gtin", "gtin14", "gtin12", "gtin8", "ean", "isbn"];

const readBarcode = (record: SchemaRecord) => BARCODES.map((field) => readLine(record[field], 120)).find(Boolean) ?? "";

/** The most variants, offers or extras that are read. Nobody chooses from more. */
const MOST_CHOICES = 100;
const listChoices = (value: unknown) => listRecords(value).slice(0, MOST_CHOICES);

interface Offer {
  name: string;
  price: number;
  currency: string;
  sku: string;
}

const RANGES = new Set(["AggregateOffer"]);

/**
 * Reads offers. A range of prices stands for its two ends, unless it lists its offers. A range inside another one isn't
 * read. An offer without a price counts as none.
 */
function readOffers(value: unknown, isInRange = false): Offer[] {
  return listChoices(value).flatMap((offer) => {
    const specified = listRecords(offer.priceSpecification)[0] ?? {};
    const currency = readLine(offer.priceCurrency ?? specified.priceCurrency, 3).toUpperCase();
    const inner = !isInRange && isOfType(offer, RANGES) ? readOffers(offer.offers, true) : [];
    if (inner.length) return inner.map((each) => ({ ...each, currency: each.currency || currency }));
    const stated = [offer.price ?? offer.lowPrice ?? specified.price, offer.highPrice].filter(
      (price) => price ?? false,
    );
    const name = readLine(offer.name ?? listRecords(offer.itemOffered)[0]?.name);
    const sku = readLine(offer.sku, 120);
    return [...new Set(stated.map(readPrice))].map((price) => ({ name, price, currency, sku }));
  });
}

const readVariantCurrency = ({ hasVariant }: SchemaRecord) =>
  listChoices(hasVariant)
    .flatMap((variant) => readOffers(variant.offers))
    .find(({ currency }) => currency)?.currency;

/** Returns a single 0 when no price is known. */
function listPrices(variants: CatalogImportVariant[], isKnownCurrency: boolean): number[] {
  const prices = variants.map(({ price = 0 }) => price).filter(Boolean);
  return isKnownCurrency && prices.length ? prices : [0];
}

const VARIANT_FIELDS = { color: "Color", size: "Talla", material: "Material", pattern: "Modelo" };

/**
 * Reads the variants: the members of a group of products, or else the offers of one product, if each has a name of its
 * own.
 */
function readVariants(record: SchemaRecord, offers: Offer[], name: string, pageUrl: string): CatalogImportVariant[] {
  const grouped = listChoices(record.hasVariant).flatMap((variant) => {
    const [offer] = readOffers(variant.offers);
    const features = Object.entries(VARIANT_FIELDS).flatMap(([field, type]) => {
      const value = readLine(variant[field], 80);
      return value ? [{ type, value }] : [];
    });
    const label = features.map(({ value }) => value).join(" / ") || shortenName(readLine(variant.name), name);
    if (!label) return [];
    const images = readImages(variant.image, pageUrl);
    return [
      {
        ...createVariant(label, offer?.price ?? 0, readLine(variant.sku, 120) || (offer?.sku ?? "")),
        type: features.length === 1 ? features[0]?.type : "",
        barcode: readBarcode(variant),
        image: images[0] ?? "",
        images,
      },
    ];
  });
  if (grouped.length) return grouped;
  const names = new Set(offers.map((offer) => shortenName(offer.name, name)).filter(Boolean));
  if (offers.length < 2 || names.size < offers.length) return [];
  return offers
    .slice(0, MOST_CHOICES)
    .map((offer) => createVariant(shortenName(offer.name, name), offer.price, offer.sku));
}

/** Shortens a variant's name: "Camisa azul - M" of the product "Camisa azul" becomes "M". */
function shortenName(name: string, productName: string): string {
  const isLonger = name.toLowerCase().startsWith(productName.toLowerCase());
  return isLonger ? name.slice(productName.length).replace(/^[\s\-–|/,:(]+|\)$/g, "") : name;
}

function createVariant(name: string, price: number, sku: string): CatalogImportVariant {
  const id = createImportId("variant");
  return { id, type: "", name, price, priceMode: "inherit", stock: 0, sku, confidence: "high" };
}

/** Reads the extras that a dish can be ordered with, whether or not they are listed in sections. */
function readAddons(value: unknown): CatalogImportAddon[] {
  return listChoices(value)
    .flatMap((addon) => (addon.hasMenuItem ? listRecords(addon.hasMenuItem) : [addon]))
    .slice(0, MOST_CHOICES)
    .flatMap((addon) => {
      const name = readLine(addon.name);
      const price = readOffers(addon.offers)[0]?.price;
      if (!name) return [];
      const id = createImportId("addon");
      return [
        {
          id,
          name,
          price: price ?? 0,
          cost: 0,
          profit: price ?? 0,
          type: "fixed",
          priceConfirmed: price !== undefined,
        },
      ];
    });
}
