/*
 * Connects the year reset in finance to the shell's session, collections and notices. The reset
 * itself decides the order of the steps; this code gives it the state to ask and the effects on
 * this device, such as changing the store or dropping deleted records. The promise that comes back
 * is the reset's own.
 */
import { deleteStoreRecords } from "../../admin/deletion/deleteStoreRecords";
import type { ExportedYear } from "../../finance/yearClose/exportedYear";
import { resetYear } from "../../finance/yearClose/resetYear";
import { listLocalSyncModules } from "../../local-first/sync/moduleMarkers";
import { refreshLocalSummaries } from "../loading/localSummaries";
import { touchLocalSyncMarkers } from "../services/localSyncMarkers";
import { showNotification } from "../services/notices";
import { canReachCloud } from "../state/cloudSession";
import { useSession } from "../state/session";
import { isMatrixAdmin } from "../state/storeViews";
import { withSettledOutbox } from "../sync/outboxSync";
import { onCloudRecordsWritten } from "./cloudRecords";
import { dropDeletedRecords, updateStoreInState } from "./record";

/** Empties a store's sales and finances for a new year. False when not all went, which the person has been told. */
export function resetYearOfStore(year: ExportedYear): Promise<boolean> {
  return resetYear(
    {
      // Read when the reset asks, so a change of profile or connection until then still counts.
      mayCloseBooks: () => isMatrixAdmin(useSession.getState()),
      canReachCloud: () => canReachCloud(),
      withSettledOutbox,
      // Copies the store and replaces one field, so the rest of it stays as it is in state.
      onBooksClosed: (storeId, financesClosedAt) =>
        updateStoreInState(storeId, (store) => ({ ...store, financesClosedAt })),
      deleteRecords: (storeId, refs) => deleteStoreRecords({ onRecordsDeleted: dropDeletedRecords }, storeId, refs),
      announceDeletion: (storeId, collectionNames) =>
        touchLocalSyncMarkers(listLocalSyncModules(collectionNames), { storeId, reason: "year-close" }),
      onRecordsWritten: (name, records) => {
        // An empty batch wrote nothing, so nothing is passed on.
        if (records.length > 0) onCloudRecordsWritten(name, records, "year-close");
      },
      // Not awaited: the reset goes on without the summaries.
      refreshSummaries: (storeId) => void refreshLocalSummaries({ storeId, source: "year-close" }),
      showNotification,
    },
    year,
  );
}
