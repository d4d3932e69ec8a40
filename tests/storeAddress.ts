import { inject } from "vitest";
import { accountUid } from "../backend/auth/samplePeople";
import type { Person } from "./signIn";

/** Returns the address of a store's own host, with the port of the tests' site. */
export function getStoreAddress(slug: string): string {
  const address = new URL(inject("siteUrl"));
  address.hostname = `${slug}.quorvi.localhost`;
  return address.href;
}

/** Returns the path of the sample store's catalog on the application's own host. */
export const getCatalogPath = ({ email }: Person) => `/catalogo/la-esquina-${accountUid(email)}_la-esquina`;
