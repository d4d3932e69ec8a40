import type { PublishProgressEvent } from "../../catalog/publish/publication";
import { publishUntilNewest } from "../../catalog/publish/publicationOrder";
import { publishInTurn } from "../../catalog/publish/publicationQueue";
import {
  buildCatalogPublishPatch,
  type CatalogPublishPatch,
  type PublishedCatalog,
  runCatalogPublication,
} from "../../catalog/publish/publicationRun";
import {
  createPublicationSteps,
  isCatalogPublishTimeout,
  type PublicationSteps,
} from "../../catalog/publish/publicationSteps";
import { getPublicationTexts, type PublicationTexts } from "../../catalog/publish/publicationTexts";
import { noteUnfinishedPublication } from "../../catalog/publish/signatureMemory";
import { getStoreMediaUploadErrorMessage } from "../../core/backend/storeMedia";
import { resolveStoreMediaOwner } from "../../core/backend/storeOwnership";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { toFields } from "../../core/rules/cloudValues";
import { isRestaurantModeEnabled } from "../../core/rules/restaurantMode";
import { toText } from "../../core/rules/text";
import { saveStoreSettings } from "../actions/saveStoreSettings";
import { showNotification } from "../services/notices";
import { useCatalogState } from "../state/catalog";
import { isDelegatedDevice } from "../state/catalogRight";
import { useCollections } from "../state/collections";
import { useInvite } from "../state/invite";
import { getAccountEpoch } from "../state/resetAccount";
import { useSession } from "../state/session";
import { getActiveStore } from "../state/storeViews";
import { confirmDelegatedAccess } from "./delegatedPublication";
import {
  PublicationSkipped,
  type PublicationSource,
  readPauseRecords,
  readPublicationRecords,
} from "./publicationRecords";
import { noteCatalogPublished } from "./publishedSignature";

/*
 * How a changed price reaches buyers:
 *
 *   it goes to the cloud, as any change does               shell/sync/outboxSync
 *   ──> the catalog is found to be behind                  shell/catalog/followCatalog
 *   ──> when its turn comes, the store is read anew        shell/catalog/publicationRecords
 *   ──> files are sent, and the catalog's names show them  catalog/publish/publicationRun
 *   ──> buyers' pages load them                            catalog/storefront/loadPublicCatalog
 *
 * Whoever presses "Publicar", or changes a setting that buyers must know at once, begins at the third step.
 */

type Republication =
  | { published: true; skipped?: false; catalogPublishPatch: CatalogPublishPatch; lacksPhotos: boolean }
  | { published?: false; skipped: true; reason: PublicationSkipped["reason"] };

const getOpenStore = () => getActiveStore(useSession.getState(), useCollections.getState());

/** Publishes the catalog for a person who asked for it, and tells them the outcome. */
export async function publishStoreCatalog(): Promise<void> {
  if (useCatalogState.getState().isPublishing) return;
  const store = getOpenStore();
  const texts = getPublicationTexts(isRestaurantModeEnabled(store));
  const { isOnline, authUser } = useSession.getState();
  if (!isOnline) return showNotification(texts.offline, "error");
  if (!authUser || !store) return showNotification(texts.storeUnknown, "error");
  if (authUser.isAnonymous && !isDelegatedDevice()) return showNotification(texts.nameless, "error");
  if (store.catalogEnabled !== true) return showNotification(texts.catalog_disabled, "error");
  const steps = createSteps();
  try {
    const { publishResult } = await publish({ storeId: store.id, patch: {}, isAsked: true }, steps);
    const [pending] = steps.pending;
    showNotification(pending ? texts.describePending(pending) : texts.describeSuccess(publishResult.productCount));
  } catch (error) {
    showNotification(describePublicationFailure(error, texts), "error");
  }
}

export function describePublicationFailure(error: unknown, texts: PublicationTexts): string {
  if (error instanceof PublicationSkipped) return texts[error.reason];
  if (isCatalogPublishTimeout(error)) {
    return "La publicación tardó demasiado. Revisa tu conexión a internet e inténtalo de nuevo.";
  }
  const { code } = toFields(error);
  const message = error instanceof Error ? error.message : "";
  // Problems with a picture come as a bare code.
  return code ? `${toText(code)}: ${message || "sin detalle"}` : getStoreMediaUploadErrorMessage(error, texts.failed);
}

/**
 * Publishes a store's catalog with a change of its record, and saves the change with it. Earlier publications finish
 * first. If it fails it rejects, nothing is saved, and buyers see what they saw before. It concerns the open store,
 * unless another is named. A catalog that buyers have never seen isn't published by this.
 */
export async function republishStoreCatalog(
  patch: Partial<StoreRecord> = {},
  storeId = getOpenStore()?.id,
): Promise<Republication> {
  if (!storeId || !useSession.getState().authUser) return { skipped: true, reason: "catalog_disabled" };
  return republish({ storeId, patch, isAsked: false });
}

/** Buyers find the catalog paused, or open, as the store's record says. Nothing else of it changes. */
export const republishCatalogPause = (storeId: string): Promise<Republication> =>
  republish({ storeId, patch: {}, isAsked: false, isPauseAlone: true });

async function republish(wish: PublicationWish): Promise<Republication> {
  try {
    const { catalogPublishPatch, lacksPhotos } = await publish(wish, createSteps());
    return { published: true, catalogPublishPatch, lacksPhotos };
  } catch (error) {
    if (error instanceof PublicationSkipped) return { skipped: true, reason: error.reason };
    throw error;
  }
}

/** The steps of publications. They end when somebody signs out, since the next account has another cloud. */
function createSteps(): PublicationSteps {
  const epoch = getAccountEpoch();
  return createPublicationSteps({
    isDelegated: isDelegatedDevice(),
    assertWanted() {
      if (epoch !== getAccountEpoch()) throw new Error("La cuenta cambió antes de terminar la publicación.");
    },
  });
}

interface Publication extends PublishedCatalog {
  catalogPublishPatch: CatalogPublishPatch;
}

type PublicationWish = Pick<PublicationSource, "storeId" | "patch" | "isAsked" | "isPauseAlone">;

/** Publishes one wish after the other, each with the records in their state at that moment. */
async function publish(wish: PublicationWish, steps: PublicationSteps): Promise<Publication> {
  const { storeId, patch, isAsked } = wish;
  const signedInUid = useSession.getState().authUser?.uid ?? "";
  const uploadAuthContext = resolveStoreMediaOwner(storeId, signedInUid, useInvite.getState().session);
  const uid = uploadAuthContext.accountOwnerUid;
  const onProgress = (progress: PublishProgressEvent) => {
    if (progress.phase === "upload") noteUnfinishedPublication(storeId);
    useCatalogState.setState({ progress });
  };
  return showPublishing(() =>
    publishInTurn(async () => {
      if (isAsked && isDelegatedDevice()) await confirmDelegatedAccess(storeId, steps);
      const { before, ...published } = await publishUntilNewest(async () => {
        const source = { uid, ...wish, onProgress };
        const { before, ...records } =
          (await readPauseRecords(source, steps)) ?? (await readPublicationRecords(source, steps));
        return { before, ...(await runCatalogPublication({ ...records, steps, uploadAuthContext, onProgress })) };
      });
      const catalogPublishPatch = buildCatalogPublishPatch(published);
      const settings = { ...patch, ...catalogPublishPatch };
      await steps.run("store-signature", () => saveStoreSettings(settings, { storeId, before }));
      noteCatalogPublished(storeId, published.catalogPublishedSignature);
      return { ...published, catalogPublishPatch };
    }),
  );
}

let publicationCount = 0;

async function showPublishing<Result>(publishing: () => Promise<Result>): Promise<Result> {
  publicationCount++;
  useCatalogState.setState({ isPublishing: true });
  try {
    return await publishing();
  } finally {
    publicationCount--;
    if (publicationCount === 0) useCatalogState.setState({ isPublishing: false, progress: null });
  }
}
