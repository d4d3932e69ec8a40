import type { Page } from "playwright-core";
import { inject } from "vitest";
import { switchesOf } from "../backend/testing/switches";
import type { BrowserTools } from "./browserTest";
import type { Person } from "./signIn";

/**
 * Creates the owner of the restaurant "El Fogón" in the middle of an evening, whose orders are in
 * `backend/samples/restaurant/evening.ts`. Each test uses its own e-mail address.
 */
export async function createRestaurantOwner(email: string): Promise<Person> {
  const owner = { name: "Ana Torres", email };
  await switchesOf({ url: inject("backendUrl") }).addSampleRestaurant(owner);
  return owner;
}

/** Opens the restaurant's orders on a device of its owner. */
export async function openKitchen(openTill: BrowserTools["openTill"], email: string): Promise<Page> {
  const page = await openTill(await createRestaurantOwner(email));
  await page.getByRole("button", { name: "Operación", exact: true }).first().click();
  return page;
}
