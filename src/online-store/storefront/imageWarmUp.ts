import { useEffect } from "react";
import type { StorefrontItem } from "../../catalog/snapshot/storefrontCatalog";
import { toFields } from "../../core/rules/cloudValues";
import { toText } from "../../core/rules/text";
import type { PremiumPublicSection } from "../../store-design/builderSection";
import type { PremiumStorefrontBrand } from "./viewData/storefrontBrand";

const MOST_PRODUCTS = 24;
const MOST_AT_ONCE = 8;
const MOST_AT_ALL = 80;
const LONGEST_WAIT_MS = 1_800;

interface PageImages {
  brand: Pick<PremiumStorefrontBrand, "logoUrl" | "coverImageUrl">;
  sections: readonly PremiumPublicSection[];
  products: readonly Pick<StorefrontItem, "thumbnail" | "image">[];
  aboutPhotos: readonly string[];
}

/** The pictures that a buyer comes to on this page, in the order in which they do. Each once. */
export function collectPremiumPreloadImages({ brand, sections, products, aboutPhotos }: PageImages): string[] {
  const ofSections = sections.flatMap(({ settings }) => {
    const { imageUrl, coverImageUrl, backgroundImageUrl } = toFields(settings);
    return [imageUrl, coverImageUrl, backgroundImageUrl];
  });
  // As the cards show them: a phone on a slow line has no use for a second, larger copy.
  const ofProducts = products.slice(0, MOST_PRODUCTS).map(({ thumbnail, image }) => thumbnail || image);
  const addresses = [brand.logoUrl, brand.coverImageUrl, ...ofSections, ...ofProducts, ...aboutPhotos];
  return [...new Set(addresses.map((address) => toText(address).trim()))].filter((url) => /^https?:\/\//i.test(url));
}

/** So that the pictures are there when the buyer scrolls to them. Those further down wait until the page rests. */
export function useImageWarmUp(addresses: readonly string[]): void {
  const list = addresses.join("\n");
  useEffect(() => {
    const images = list.split("\n");
    // Who pays for each megabyte loads what they look at.
    if (!list || toFields(toFields(navigator).connection).saveData === true) return;
    for (const address of images.slice(0, MOST_AT_ONCE)) preloadStorefrontImage(address, "high");
    return whenPageRests(() => {
      for (const address of images.slice(MOST_AT_ONCE, MOST_AT_ALL)) preloadStorefrontImage(address, "low");
    });
  }, [list]);
}

function preloadStorefrontImage(address: string, priority: "high" | "low"): void {
  const image = new Image();
  image.decoding = "async";
  image.fetchPriority = priority;
  image.src = address;
}

/** Gives what calls it off. */
function whenPageRests(warmUp: () => void): () => void {
  if (typeof requestIdleCallback !== "function") {
    const frame = requestAnimationFrame(warmUp);
    return () => cancelAnimationFrame(frame);
  }
  const pause = requestIdleCallback(warmUp, { timeout: LONGEST_WAIT_MS });
  return () => cancelIdleCallback(pause);
}
