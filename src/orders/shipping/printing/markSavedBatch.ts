/*
 * Marks the orders of a PDF that is already saved as printed, and turns whatever stops that into
 * one error type, which tells this case apart from a file that was never saved.
 */
import type { StoreRow } from "../../../core/rules/storeRow";
import type { ShippingDesk } from "../shippingDesk";
import type { GuideBatchJob } from "./guideBatchJob";
import { markGuidesPrinted } from "./markGuides";

/** The file was saved, but its orders couldn't be marked as printed. */
export class UnmarkedGuides extends Error {
  override message =
    "El PDF ya esta guardado. Quorvi libero el proceso pendiente para que puedas generar otro archivo; las guias no confirmadas siguen pendientes de imprimir.";
}

const UNNAMED_FILE = "guias-99envios-pendientes.pdf";

export async function markSavedBatch(
  desk: ShippingDesk,
  { batchId, printedAt, savedFile }: GuideBatchJob,
  included: readonly StoreRow[],
): Promise<void> {
  if (included.length === 0) throw new UnmarkedGuides();
  try {
    await markGuidesPrinted(desk, included, { batchId, printedAt, batchFile: savedFile.filename || UNNAMED_FILE });
  } catch (cause) {
    // The class field sets the message whatever is passed here; the first error stays readable as
    // the cause.
    throw new UnmarkedGuides(undefined, { cause });
  }
}
