import { expect, test } from "vitest";
import { findCatalogGap } from "./catalogGap";

const published = { status: "published", isPublished: true };
const blocked = { status: "blocked", catalogAccessBlocked: true };
const approved = { catalogEnabled: true, catalogVerificationStatus: "approved" };

test.each([
  {
    what: "a blocked catalog that is still open under one name",
    client: blocked,
    catalogs: [blocked, published],
    has: true,
  },
  { what: "a blocked catalog that is closed", client: blocked, catalogs: [blocked], has: false },
  { what: "one that was never published", client: blocked, catalogs: [], has: false },
  { what: "an approved catalog that is still closed", client: approved, catalogs: [blocked], has: true },
  { what: "one that stopped halfway", client: approved, catalogs: [{ status: "preparing" }], has: true },
  { what: "one that buyers see", client: approved, catalogs: [published, published], has: false },
  { what: "one that its owner has yet to publish", client: { catalogEnabled: true }, catalogs: [], has: false },
  { what: "what nobody has read yet", client: blocked, catalogs: undefined, has: false },
])("buyers see something else than was decided: $what, $has", ({ client, catalogs, has }) => {
  expect(findCatalogGap(client, catalogs) !== undefined).toBe(has);
});
