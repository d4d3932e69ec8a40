import type { Page } from "playwright-core";
import { inject } from "vitest";
import { switchesOf } from "../backend/testing/switches";
import type { BrowserTools } from "./browserTest";
import type { Person } from "./signIn";

/**
 * Somebody who owns the restaurant "El Fogón", in the middle of an evening: `backend/samples/restaurant/evening.ts` tells of its
 * orders. Each test takes an e-mail of its own.
 */
export async function createRestaurantOwner(email: string): Promise<Person> {
  const owner = { name: "Ana Torres", email };
  await switchesOf({ url: inject("backendUrl") }).addSampleRestaurant(owner);
  return owner;
}

/** Its orders on a device of the owner. */
export async function openKitchen(openTill: BrowserTools["openTill"], email: string): Promise<Page> {
  const page = await openTill(await createRestaurantOwner(email));
  await page.getByRole("button", { name: "Operación", exact: true }).first().click();
  return page;
}
