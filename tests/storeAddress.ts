import { inject } from "vitest";

/** A store's own host, on the port of the tests' site. */
export function getStoreAddress(slug: string): string {
  const address = new URL(inject("siteUrl"));
  address.hostname = `${slug}.quorvi.localhost`;
  return address.href;
}
