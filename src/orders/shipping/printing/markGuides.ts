import { deleteField, updateDoc, writeBatch } from "firebase/firestore";
import { ownerDoc } from "../../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../../core/backend/awaitedWrites";
import { backendDb } from "../../../core/backend/backendDb";
import { getCloudTime } from "../../../core/backend/cloudTime";
import { toFields } from "../../../core/rules/cloudValues";
import { getEnvios99Shipment } from "../../../core/rules/envios99Shipment";
import type { StoreRow } from "../../../core/rules/storeRow";
import { toText } from "../../../core/rules/text";
import { getEnvios99GuideNumber, isEnvios99GuideAlreadyPrinted } from "../../../sales/parcel/envios99Guide";
import {
  buildGuidePrintPatch,
  type GuidePrint,
  getPrintedShipping,
  guidePrintMarkPaths,
  withoutGuidePrintMarks,
} from "../../../shipping/guides/printMarks";
import type { ShippingDesk } from "../shippingDesk";

/** Marks all of these guides as printed, or none. The next batch leaves them out. */
export async function markGuidesPrinted(
  desk: ShippingDesk,
  given: readonly StoreRow[],
  print: GuidePrint,
): Promise<void> {
  const { settings, actions } = desk.shell.getState();
  for (const order of given) await actions.onRecordNeededInCloud("orders", order);
  const orders = given.map((order) => findNewestCopy(desk, order));
  // The time of the write counts: other devices ask for what is newer than their copy.
  const updatedAt = getCloudTime();
  await awaitCloudWrite(() => {
    const batch = writeBatch(backendDb);
    for (const order of orders) {
      const place = ownerDoc(settings.shippingOwnerUid, "orders", order.id);
      batch.update(place, { ...buildGuidePrintPatch(order, print), updatedAt });
    }
    return batch.commit();
  });
  actions.onCloudRecordsWritten(
    "orders",
    orders.map((order) => {
      const shipping = getPrintedShipping(findNewestCopy(desk, order), print);
      return { id: order.id, shipping, updatedAt };
    }),
  );
  // Two orders can have one number, and an order can get another guide.
  const guideNumbers = orders.map(getEnvios99GuideNumber);
  desk.state.setState(({ printedGuideNumbers }) => ({
    printedGuideNumbers: [...printedGuideNumbers, ...guideNumbers],
  }));
}

/**
 * Marks one guide as printed after its own file was saved. If that can't be noted, the next batch prints it once more.
 */
export async function markGuidePrinted(desk: ShippingDesk, given: StoreRow): Promise<void> {
  const order = findNewestCopy(desk, given);
  const { printedGuideNumbers } = desk.state.getState();
  const isTrial = toFields(getEnvios99Shipment(order)).dryRun;
  if (isTrial || isEnvios99GuideAlreadyPrinted(order, printedGuideNumbers)) return;
  const print = { printedAt: new Date().toISOString(), batchId: `guia-manual-${Date.now()}` };
  await markGuidesPrinted(desk, [order], print).catch((error: unknown) =>
    console.warn("No se pudo marcar la guía como impresa:", error),
  );
}

/** The paper was lost, or spoilt: the next batch prints the guide again. */
export async function markGuidePending(desk: ShippingDesk, given: StoreRow): Promise<void> {
  const { settings, actions } = desk.shell.getState();
  const order = findNewestCopy(desk, given);
  const updatedAt = getCloudTime();
  try {
    await actions.onRecordNeededInCloud("orders", order);
    await awaitCloudWrite(() =>
      updateDoc(ownerDoc(settings.shippingOwnerUid, "orders", order.id), {
        ...Object.fromEntries(guidePrintMarkPaths.map((path) => [path, deleteField()])),
        updatedAt,
      }),
    );
  } catch (error) {
    console.warn("No se pudo marcar la guía como pendiente:", error);
    actions.showNotification("No se pudo marcar la guia como pendiente de imprimir.", "error");
    return;
  }
  const { shipping } = withoutGuidePrintMarks(findNewestCopy(desk, order));
  const unmarked = { guidePrintedAt: undefined, guidePrintBatchId: undefined, guidePrintBatchFile: undefined };
  actions.onCloudRecordsWritten("orders", [{ id: order.id, ...unmarked, shipping, updatedAt }]);
  forgetPrintedGuide(desk, order);
  actions.showNotification("Guia marcada como pendiente de imprimir.", "success");
}

/** Forgets that this device printed the order's guide. */
export function forgetPrintedGuide({ state }: ShippingDesk, order: StoreRow): void {
  const guideNumber = getEnvios99GuideNumber(order);
  state.setState(({ printedGuideNumbers }) => ({
    printedGuideNumbers: printedGuideNumbers.filter((printed) => printed !== guideNumber),
  }));
}

/** The order can have changed while its guide was fetched. */
function findNewestCopy({ shell }: ShippingDesk, order: StoreRow): StoreRow {
  const listed = shell.getState().actions.findOrder(order.id);
  return listed && toText(listed.updatedAt) >= toText(order.updatedAt) ? listed : order;
}
