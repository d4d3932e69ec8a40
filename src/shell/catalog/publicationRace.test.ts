import "fake-indexeddb/auto";
import { expect, test, vi } from "vitest";
import type { PublicationSteps } from "../../catalog/publish/publicationSteps";
import type { PublicCatalogSnapshot } from "../../catalog/snapshot/snapshotRecord";
import { slugifyStoreName } from "../../core/rules/codes";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { openPublishingShop } from "./testing/openPublishingShop";

/** What happens before a publication's next step. */
const meanwhile = vi.hoisted(() => vi.fn(async (_step: string) => {}));
vi.mock("../../catalog/publish/publicationSteps", async (load) => {
  const original = await load<typeof import("../../catalog/publish/publicationSteps")>();
  const createPublicationSteps: typeof original.createPublicationSteps = (options) => {
    const steps = original.createPublicationSteps(options);
    const follow = <Step extends (name: string, ...rest: never[]) => Promise<unknown>>(step: Step) =>
      (async (name, ...rest) => {
        await meanwhile(name);
        return step(name, ...rest);
      }) as Step;
    const followed: Pick<PublicationSteps, "run" | "runConfirmed" | "runSoft"> = {
      run: follow(steps.run),
      runConfirmed: follow(steps.runConfirmed),
      runSoft: follow(steps.runSoft),
    };
    return { ...steps, ...followed };
  };
  return { ...original, createPublicationSteps };
});

// Each refused attempt is told.
vi.spyOn(console, "warn").mockReturnValue();
const { openStore, visit, getNotice } = await openPublishingShop();
const { placeAfterHeard, readHeardPublications } = await import("../../catalog/publish/publicationOrder");
const { createPublicationSteps } = await import("../../catalog/publish/publicationSteps");
const { runCatalogPublication } = await import("../../catalog/publish/publicationRun");
const { resetAccount } = await import("../state/resetAccount");
const { publishStoreCatalog, republishStoreCatalog } = await import("./catalogPublication");

test.each([
  { what: "a publication", isPause: false, store: "El Puerto" },
  { what: "a pause", isPause: true, store: "La Bahía" },
])(
  "whenever another till publishes during $what, buyers see its newer prices",
  async ({ isPause, store: name }) => {
    const { uid, store, coffeeId, catalogId, setPrice } = await openStore("ana", { name });
    meanwhile.mockReset();
    await publishStoreCatalog();
    let price = 9_000;
    const publishElsewhere = async () => {
      await setPrice(++price);
      const product = { id: coffeeId, storeId: store.id, name: "Café", price, stock: 5 } as InventoryProduct;
      const input = { uid, store, inventoryItems: [product], sales: [] };
      const uploadAuthContext = { accountOwnerUid: uid, profileInviteSessionId: "", storeId: store.id };
      const heard = await readHeardPublications(input);
      await runCatalogPublication({ input, heard, uploadAuthContext, steps: createPublicationSteps() });
    };

    const passed: string[] = [];
    for (let isOver = false; !isOver; ) {
      const next = passed.length;
      let place = 0;
      meanwhile.mockImplementation(async (step) => {
        if (place++ !== next) return;
        passed.push(step);
        await publishElsewhere();
      });
      if (isPause) await republishStoreCatalog({ catalogPaused: true });
      else await publishStoreCatalog();
      // Who publishes between a pause and its record opens the catalog again, until `followCatalog` finds it.
      isOver = passed.length === next || (isPause && passed.at(-1) === "canonical-published");
      const seen = await Promise.all([catalogId, slugifyStoreName(name)].map(visit));
      const expected = {
        price,
        indexDoc: { catalogPaused: isPause },
        catalog: { settings: { catalogPaused: isPause } },
      };
      expect({ meanwhile: passed.at(-1), seen }).toMatchObject({
        meanwhile: passed.at(-1),
        seen: [expected, expected],
      });
    }
    expect(passed).toEqual(expect.arrayContaining(["ownership-read", "snapshot-upload", "canonical-published"]));
  },
  60_000,
);

test.each(["store-media", "canonical-published", "store-signature"])(
  "whoever signs out before %s takes the publication along",
  async (last) => {
    const { store, read } = await openStore("ana");
    const passed: string[] = [];
    meanwhile.mockImplementation(async (step) => {
      passed.push(step);
      if (step === last) resetAccount();
    });
    await publishStoreCatalog();
    expect(getNotice()).toBe("La cuenta cambió antes de terminar la publicación.");
    expect(passed.at(-1)).toBe(last);
    expect(await read("stores", store.id)).not.toHaveProperty("catalogPublishedSignature");
  },
);

test.each([
  { clock: "2026-12-24T08:00:00.000Z", version: "2026-12-25T00:00:00.001Z" },
  { clock: "2026-12-25T08:00:00.000Z", version: "2026-12-25T08:00:00.000Z" },
])("after the publication of midnight, that of a till at $clock is called $version", ({ clock, version }) => {
  const heard = { names: [], versions: ["", "2026-12-25T00:00:00.000Z"] };
  const built = { snapshotVersion: clock } as PublicCatalogSnapshot;
  expect(placeAfterHeard(built, heard).snapshotVersion).toBe(version);
});
