import { isDeviceOnline, OFFLINE } from "../../core/native/deviceNetwork";
import { getCurrencySettings } from "../../core/rules/money";
import { toAmount } from "../../core/rules/recordAmounts";
import { mapWithConcurrency } from "../../core/runtime/mapWithConcurrency";
import { describeFailure, keepSession } from "./analyzeSource";
import {
  type CatalogImport,
  findItemPage,
  isIncomplete,
  isItemSelected,
  NO_RESULT,
  type PreparedImportDraft,
  patchReviewItem,
} from "./catalogImport";
import { readBlobAsDataUrl } from "./hostedSiteImage";
import { collectItemImages, imageDedupKey, listImageReferences } from "./importImages";
import type { CatalogImportReviewItem } from "./importResult";
import { markImportBatchProcessed, summarizeImportSession } from "./importSession";
import { applyResolvedImages, buildCatalogImportProductDraft } from "./productDraft";

/** How many products are prepared at once, and how many pictures of each. */
const AT_ONCE = 2;

const isRemote = (image: string) => !/^data:/i.test(image);
const hasRemotePhoto = (item: CatalogImportReviewItem) => collectItemImages(item).some(isRemote);

const COPIED_TYPES = /^image\/(jpe?g|png|webp)$/i;

/**
 * Prepares a found product for the form in which it is completed, with the pictures that could be copied. The addresses
 * of the others are added to `skipped`.
 */
async function prepareImportItemDraft(
  { store, resolver, getShell }: CatalogImport,
  item: CatalogImportReviewItem,
  skipped: Set<string>,
): Promise<PreparedImportDraft> {
  const sourcePageUrl = findItemPage(item, store.getState());
  const addresses = collectItemImages(item);
  const photoFiles = new Map<string, Blob>();
  const copy = async (image: string) => {
    if (!isRemote(image)) return [image];
    const file = await resolver.resolveFile({ image, sourcePageUrl }).catch(() => null);
    if (!file || !COPIED_TYPES.test(file.type)) {
      skipped.add(image);
      return [];
    }
    photoFiles.set(image, file);
    return [image];
  };
  const copied = (await mapWithConcurrency(addresses, copy, AT_ONCE)).flat();
  // A variant may show one of these pictures in another size.
  const byKey = new Map(copied.map((image) => [imageDedupKey(image), image]));
  const references = [...item.variants, ...item.addons].flatMap(listImageReferences);
  const known = new Map(references.map((image) => [image, byKey.get(imageDedupKey(image)) ?? ""]));
  const ownItem = applyResolvedImages(item, copied, known);
  const { categories = [] } = getShell();
  const draft = buildCatalogImportProductDraft(ownItem, { categories, currency: getCurrencySettings().currencyCode });
  return { ...draft, photoFiles };
}

/** Hands the selected products over, to be completed and saved one by one. */
export async function continueWithSelection(panel: CatalogImport): Promise<void> {
  const { store, texts } = panel;
  const { step, items } = store.getState();
  const { showNotification, onPrepareDrafts, onClose } = panel.getShell();
  const selected = items.filter(isItemSelected);
  if (step === "preparing") return;
  if (selected.length === 0) return finishImportBatch(panel);
  const incomplete = selected.filter(isIncomplete);
  if (incomplete.length > 0) {
    showNotification?.(texts.invalidSelection, "error");
    // The message says where they are, because nobody would find them among three hundred.
    const places = incomplete.map((item) => items.indexOf(item) + 1);
    store.setState({ message: `Sin nombre o precio: ${texts.itemIndex(places.join(", "))}.` });
    return;
  }
  // Without a network none of their photos could be copied, and nobody would be offered them again.
  if (selected.some(hasRemotePhoto) && !isDeviceOnline()) {
    showNotification?.(OFFLINE, "error");
    return;
  }
  const showProgress = (current: number) => {
    const label = texts.preparingItem(current, selected.length);
    store.setState({ progress: { current, total: selected.length, label } });
  };
  showProgress(0);
  store.setState({ step: "preparing", message: "" });
  const skipped = new Set<string>();
  let preparedCount = 0;
  try {
    const prepare = async (item: CatalogImportReviewItem) => {
      const draft = await prepareImportItemDraft(panel, item, skipped);
      showProgress(++preparedCount);
      return draft;
    };
    const drafts = await mapWithConcurrency(selected, prepare, AT_ONCE);
    if (!panel.isOpen()) return;
    const areKept = await onPrepareDrafts?.(drafts);
    // If the products may be lost with the page, the batch isn't finished, and they can be read from it again.
    if (areKept === false) onClose();
    else finishImportBatch(panel, { closes: true });
    // This notice comes last, because only the last one stays visible.
    if (skipped.size > 0) showNotification?.(texts.skippedPhotos(skipped.size), "error");
  } catch (error) {
    store.setState({ step: "review", message: describeFailure(error, texts.prepareError) });
  }
}

/** Finishes the batch. None of its products is offered again, whatever was taken from it. */
function finishImportBatch(panel: CatalogImport, { closes = false } = {}): void {
  const { store, texts } = panel;
  const { sourceKind, session, batch } = store.getState();
  const { showNotification, onClose } = panel.getShell();
  if (sourceKind === "web" && session && batch) {
    const { products, pagination, jobId } = batch;
    const finished = keepSession(panel, markImportBatchProcessed(session, products, pagination, jobId));
    const { processed, hasMore } = summarizeImportSession(finished);
    const progress = `${processed.toLocaleString("es-CO")} procesados.`;
    const notice = `${progress} La importacion puede continuar desde el siguiente lote.`;
    showNotification?.(hasMore ? notice : texts.completedImport(processed), "success");
  }
  store.setState({ ...NO_RESULT, step: "idle" });
  if (closes) onClose();
}

/** Adds a found product's photos to the product that the store already has, and changes nothing else in it. */
export async function mergeDuplicatePhotos(panel: CatalogImport): Promise<void> {
  const { store, texts, adapt } = panel;
  const { items, duplicateId, mergingId } = store.getState();
  const { onMergeProductImages, showNotification } = panel.getShell();
  const item = items.find(({ importId }) => importId === duplicateId);
  if (!item?.duplicateProductId || mergingId || !onMergeProductImages) return;
  store.setState({ mergingId: item.importId });
  try {
    const skipped = new Set<string>();
    const images = await readPictures(await prepareImportItemDraft(panel, item, skipped));
    if (images.length === 0) {
      showNotification?.("No fue posible preparar ninguna foto nueva para combinar.", "error");
      return;
    }
    const { duplicateProductId: productId, duplicateProductName: productName = "" } = item;
    const merged = await onMergeProductImages({ productId, productName, images });
    const [added, notAdded] = [toAmount(merged.addedCount), toAmount(merged.skippedCount) + skipped.size];
    store.setState((state) => ({
      items: patchReviewItem(state.items, item.importId, { selected: false, mergedIntoInventory: true }),
      duplicateId: "",
    }));
    showNotification?.(texts.mergedPhotos(added, notAdded, productName), added > 0 ? "success" : "error");
  } catch (error) {
    showNotification?.(adapt(describeFailure(error, texts.mergePhotosError)), "error");
  } finally {
    store.setState({ mergingId: "" });
  }
}

const readPictures = ({ images = [], photoFiles }: PreparedImportDraft): Promise<string[]> =>
  Promise.all(
    images.map((image) => {
      const file = photoFiles.get(image);
      return file ? readBlobAsDataUrl(file) : image;
    }),
  );
