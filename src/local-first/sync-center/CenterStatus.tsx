/*
 * Draws three pieces of the sync center: a warning that names what a recovery couldn't read, a
 * section about recovering from the cloud, and one about the app's live updates. All of them work
 * from their props alone. The warning and the recovery section take the same status: during a run
 * the warning disappears and the section shows the progress. The retry button only calls the
 * owner, which reports the run back through that status.
 */
import { getCollectionRemovalLabel } from "../../core/backend/collectionSettings";
import type { LiveUpdateStatus } from "../../core/native/nativeUpdateStates";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { FoldedSection } from "../../ui/FoldedSection";
import { Tiles } from "../../ui/Tiles";
import { DetailField } from "./DetailField";
import { formatSyncCenterDate } from "./formatSyncCenterDate";
import type { LocalDataCounts } from "./offlineReadiness";
import type { SyncCenterTexts } from "./syncCenterTexts";

export interface CloudRecoveryStatus {
  running: boolean;
  /**
   * While this is empty, the section shows a reassuring sentence instead of a date.
   */
  lastAt: string;
  lastResult: string;
  /** What couldn't be read. */
  failures: readonly { module: string }[];
}

/**
 * Asked only after the collection labels. A module that neither of them knows is called "datos".
 */
const OTHER_MODULES: Partial<Record<string, string>> = {
  "critical-boot": "tienda y permisos",
  "local-summary": "resumen local",
};

/** Whoever was told that a recovery is partial comes here to read what is missing. */
export function UnrecoveredModules({ running, failures }: CloudRecoveryStatus) {
  // Failures that are still listed don't show during a new run.
  if (running || !failures.length) return null;
  const names = failures.map(({ module }) => getCollectionRemovalLabel(module) ?? OTHER_MODULES[module] ?? "datos");
  return (
    <p className="rounded-control bg-warn-ground px-3 py-2 text-warn">
      No se pudo recuperar de la nube: {names.join(", ")}.
    </p>
  );
}

interface CloudRecoverySectionProps {
  state: CloudRecoveryStatus;
  texts: SyncCenterTexts;
  /**
   * Optional: without a number the "Perfiles" tile reads "0 registro(s)".
   */
  localDataCounts: LocalDataCounts & { profiles?: number };
  backupCount: number;
  onRefreshData: () => unknown;
}

export function CloudRecoverySection({ state, texts, backupCount, ...props }: CloudRecoverySectionProps) {
  const { inventory, customers, orders, sales, profiles } = props.localDataCounts;
  const labels = [...texts.counts, "Perfiles", "Backups"];
  // Matched with the labels by place. The counts in the texts therefore have to be four, in the
  // order inventory, customers, orders and sales, or "Perfiles" and "Backups" would stand over
  // other numbers.
  const counts = [inventory, customers, orders, sales, profiles, backupCount];
  return (
    <FoldedSection title="Recuperacion cloud de la cuenta" status={state.running && "Recuperando"}>
      <p className="text-muted">{texts.recovery}</p>
      <p role="status">{describeRecovery(state)}</p>
      <Tiles tiles={labels.map((label, place) => [label, `${counts[place] ?? 0} registro(s)`] as const)} />
      <QuorviSecondaryButton loading={state.running} onClick={props.onRefreshData} className="self-start">
        {state.running ? "Recuperando" : "Reintentar recuperacion"}
      </QuorviSecondaryButton>
    </FoldedSection>
  );
}

/**
 * A run in progress comes before the date of the last one, so a retry doesn't show an old result.
 * A date with an empty result ends in "(ok)".
 */
function describeRecovery({ running, lastAt, lastResult }: CloudRecoveryStatus): string {
  if (running) return "Recuperando desde la nube...";
  if (!lastAt) return "Lo que guardaste en la nube está a salvo, aunque este dispositivo quede vacío.";
  return `Ultima recuperacion cloud: ${formatSyncCenterDate(lastAt)} (${lastResult || "ok"})`;
}

/**
 * DetailField draws nothing for an empty value. The texts given here in its place, such as "Sin
 * pendiente", keep all four fields visible before the first check.
 */
export function LiveUpdateSection({ status }: { status: LiveUpdateStatus }) {
  const { channel, activeVersion, pendingVersion, nativeBuild, lastCheckedAt, lastError } = status;
  return (
    <FoldedSection title="Actualizaciones APK" status={`Canal ${channel || "production"}`}>
      <p className="text-muted">
        La app instalada usa actualizaciones web controladas desde Quorvi Hosting. Si un cambio requiere codigo nativo,
        Quorvi pedira una APK nueva.
      </p>
      <dl className="grid grid-cols-2 gap-x-4 gap-y-3">
        <DetailField label="Version web activa" value={activeVersion || "bundled"} />
        <DetailField label="Pendiente" value={pendingVersion || "Sin pendiente"} />
        <DetailField label="Build nativo" value={nativeBuild || "1"} />
        <DetailField
          label="Ultima revision"
          value={lastCheckedAt ? formatSyncCenterDate(lastCheckedAt) : "Sin revision"}
        />
      </dl>
      {lastError && <p>Ultimo estado: {lastError}</p>}
    </FoldedSection>
  );
}
