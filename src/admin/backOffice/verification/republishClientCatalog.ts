import { closeBlockedCatalog } from "../../../catalog/publish/closeCatalog";
import type { PublicationInput } from "../../../catalog/publish/publication";
import { publishUntilNewest, readHeardPublications } from "../../../catalog/publish/publicationOrder";
import { publishInTurn } from "../../../catalog/publish/publicationQueue";
import { buildCatalogPublishPatch, runCatalogPublication } from "../../../catalog/publish/publicationRun";
import {
  CATALOG_PUBLISH_LONG_STEP_TIMEOUT_MS,
  createPublicationSteps,
  type PublicationSteps,
} from "../../../catalog/publish/publicationSteps";
import { buildCatalogPublishPayload } from "../../../catalog/publish/publishPayload";
import { prepareIndexDocuments, readKnownIndexDocs } from "../../../catalog/publish/writeIndexDocuments";
import { createRankedSaleCheck } from "../../../catalog/salesRanking";
import { ownerCollection, ownerDoc } from "../../../core/backend/accountPaths";
import { readPresentDoc } from "../../../core/backend/cloudTransaction";
import { getSyncPageSize } from "../../../core/backend/collectionSettings";
import { updateNow } from "../../../core/backend/writeNow";
import type { StoreRecord } from "../../../core/rules/accountRecords";
import { toFields } from "../../../core/rules/cloudValues";
import { isStoreMediaDataUrl } from "../../../core/rules/inlineImages";
import { isCatalogBlocked } from "../../../core/rules/storeStatus";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import { normalizeCatalogWatermark } from "../../../inventory/media/watermark/watermarkSettings";
import { readStoreCollectionBaseline } from "../../../local-first/pagedReads";
import { dedupeSalesByOrderNumber } from "../../../sales/records/saleDeduplication";

/** The place of a client's store, outside the own account of Quorvi's staff. */
export interface ClientStorePlace {
  uid: string;
  storeId: string;
}

/**
 * Publishes a client's catalog after a decision. Rejects when buyers may still see something else, and any member of
 * Quorvi's staff can then repeat it. `lacksPhotos` is true when some photos can only be sent by the store's own
 * devices.
 */
export function republishClientCatalog(place: ClientStorePlace): Promise<{ lacksPhotos: boolean }> {
  return publishInTurn(() =>
    publishUntilNewest(async () => {
      const steps = createPublicationSteps();
      const store = await steps.run("store-read", () => readStore(place));
      if (isCatalogBlocked(toFields(store))) await closeBlockedCatalog({ uid: place.uid, store }, demandAll(steps));
      else if (store.catalogEnabled === true) return openCatalog(place, store, demandOwnNames(steps));
      return { lacksPhotos: false };
    }),
  );
}

async function readStore({ uid, storeId }: ClientStorePlace): Promise<StoreRecord> {
  const store = await readPresentDoc(ownerDoc(uid, "stores", storeId));
  if (!store.exists()) throw new Error("La tienda ya no existe.");
  return { ...store.data(), id: storeId };
}

async function openCatalog(place: ClientStorePlace, store: StoreRecord, steps: PublicationSteps) {
  const { uid, storeId } = place;
  // Without the picture of the watermark, the photos would be published unprotected.
  if (normalizeCatalogWatermark(store).layers.some(({ imageUrl }) => isStoreMediaDataUrl(imageUrl))) {
    throw new Error("Falta la imagen de su marca de agua: la tienda tiene que publicar el catálogo.");
  }
  const heard = await steps.run("catalog-read", () => readHeardPublications({ uid, store }));
  const goods = await readGoods(place, steps).catch(async (error: unknown) => {
    // The products couldn't be read. An empty catalog must not be published, so buyers only learn that the catalog is
    // open again.
    const payload = buildCatalogPublishPayload({ uid, store });
    await prepareIndexDocuments(payload, await readKnownIndexDocs({ uid, store }, payload, steps), steps, heard);
    throw error;
  });
  const uploadAuthContext = { accountOwnerUid: uid, profileInviteSessionId: "", storeId };
  const input = { uid, store, ...goods };
  const published = await runCatalogPublication({ input, heard, steps, uploadAuthContext, mayLackPhotos: true });
  await steps.run("store-signature", () =>
    updateNow(ownerDoc(uid, "stores", storeId), { ...buildCatalogPublishPatch(published) }),
  );
  return { lacksPhotos: published.lacksPhotos };
}

type Goods = Pick<PublicationInput, "inventoryItems" | "sales">;

/** Reads all products and sales, or rejects. */
async function readGoods({ uid, storeId }: ClientStorePlace, steps: PublicationSteps): Promise<Goods> {
  const read = (name: "inventory" | "sales") =>
    steps.run(
      `${name}-read`,
      async ({ onProgress }) => {
        const rows: object[] = [];
        await readStoreCollectionBaseline({
          collectionRef: ownerCollection(uid, name),
          storeId,
          pageSize: getSyncPageSize(name),
          onPage(page) {
            rows.push(...page);
            onProgress({ phase: "index", percent: 1, message: "" });
          },
        });
        return rows;
      },
      CATALOG_PUBLISH_LONG_STEP_TIMEOUT_MS,
    );
  const [products, sales] = await Promise.all([read("inventory"), read("sales")]);
  return {
    inventoryItems: products as InventoryProduct[],
    sales: dedupeSalesByOrderNumber(sales, storeId).map(toFields).filter(createRankedSaleCheck()),
  };
}

/** Makes every step mandatory, because a catalog is only closed once it is closed under all of its names. */
const demandAll = (steps: PublicationSteps): PublicationSteps => ({ ...steps, runSoft: steps.run });

/**
 * Makes reading the short address mandatory. Quorvi's staff could write to any store's address, so nothing is published
 * while its owner isn't known.
 */
const demandOwnNames = (steps: PublicationSteps): PublicationSteps => ({
  ...steps,
  runSoft: (name, task) => (name === "alias-read" ? steps.run(name, task) : steps.runSoft(name, task)),
});
