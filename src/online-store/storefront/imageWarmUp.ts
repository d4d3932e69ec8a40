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

/**
 * Lists the addresses of the pictures on this page, without repetitions and in the order in which the buyer sees them.
 */
export function collectPremiumPreloadImages({ brand, sections, products, aboutPhotos }: PageImages): string[] {
  const ofSections = sections.flatMap(({ settings }) => {
    const { imageUrl, coverImageUrl, backgroundImageUrl } = toFields(settings);
    return [imageUrl, coverImageUrl, backgroundImageUrl];
  });
  // Takes the same size as the cards, so that a phone on a slow line doesn't load a second, larger copy.
  const ofProducts = products.slice(0, MOST_PRODUCTS).map(({ thumbnail, image }) => thumbnail || image);
  const addresses = [brand.logoUrl, brand.coverImageUrl, ...ofSections, ...ofProducts, ...aboutPhotos];
  return [...new Set(addresses.map((address) => toText(address).trim()))].filter((url) => /^https?:\/\//i.test(url));
}

/**
 * Loads pictures ahead, so that they are there when the buyer scrolls to them. Those further down wait until the page
 * is idle.
 */
export function useImageWarmUp(addresses: readonly string[]): void {
  const list = addresses.join("\n");
  useEffect(() => {
    const images = list.split("\n");
    // Somebody who saves data only loads the pictures that they look at.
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

/** Returns a function that cancels it. */
function whenPageRests(warmUp: () => void): () => void {
  if (typeof requestIdleCallback !== "function") {
    const frame = requestAnimationFrame(warmUp);
    return () => cancelAnimationFrame(frame);
  }
  const pause = requestIdleCallback(warmUp, { timeout: LONGEST_WAIT_MS });
  return () => cancelIdleCallback(pause);
}
