import type { Page } from "playwright-core";
import { accountUid } from "../backend/auth/samplePeople";
import type { Person } from "./signIn";
import { getStoreAddress } from "./storeAddress";

interface PublishedProduct {
  name: string;
  price: number;
  images?: string[];
}

/** Reads the sample store's products from the published file, as buyers' pages do on the store's own host. */
export async function readPublishedProducts(page: Page, { email }: Person): Promise<PublishedProduct[]> {
  const file = `/__quorvi/catalog-snapshots/la-esquina-${accountUid(email)}_la-esquina/catalog.json`;
  const answer = await page.goto(new URL(file, getStoreAddress("la-esquina")).href);
  const { products = [] } = (await answer?.json()) ?? {};
  return products;
}
