import { quorviLogger } from "../diagnostics/quorviLogger";
import { dropStoredFiles } from "./freshFiles";
import { purgeStaleAppCaches } from "./runtimeCaches";
import { markUpdateInProgress } from "./updateMarks";
import { buildRecoveryAddress } from "./waysBack";

/** "Actualizar Quorvi sin borrar tus datos": fresh files for the application, nothing else. Ends in a reload always. */
export async function requestSoftAppRefresh(
  path = "/",
  location: Pick<Location, "replace"> = window.location,
): Promise<void> {
  markUpdateInProgress();
  try {
    await dropStoredFiles(purgeStaleAppCaches);
  } catch (error) {
    quorviLogger.warn("No se pudo refrescar completamente la cache de la app", { error });
  }
  location.replace(buildRecoveryAddress(path, `reload=${Date.now()}`));
}
