import { quorviLogger } from "../../core/diagnostics/quorviLogger";
import { toText } from "../../core/rules/text";

/** Says from where a buyer's page loaded its catalog, for the report that people copy for support. */
interface CatalogSnapshotLoadRecord {
  module: "publicCatalogSnapshots";
  loadedFrom: "snapshot" | "legacy" | "error";
  sourceLabel: string;
  snapshotVersion: string;
  generatedAt: string;
  fallbackReason: string;
  fallbackReasonLabel: string;
  catalogId: string;
  route: string;
  durationMs: number;
  timestamp: string;
}

interface SnapshotLoadSource {
  /** The source. Pages also use names of their own, such as "fast-cache". */
  loadedFrom?: string;
  snapshotVersion?: string;
  generatedAt?: string;
  fallbackReason?: string;
  catalogId?: string;
  route?: string;
  durationMs?: number;
  timestamp?: string;
}

const SOURCE_LABELS = {
  snapshot: "Snapshot JSON",
  legacy: "Fallback Firestore legacy",
  error: "Error",
};

const REASON_LABELS = new Map([
  ["missing", "Snapshot no publicado"],
  ["http-error", "Error HTTP al cargar snapshot"],
  ["invalid-json", "JSON invalido"],
  ["invalid-snapshot", "Snapshot no valido"],
  ["timeout", "Timeout al cargar snapshot"],
  ["error", "Error al cargar snapshot"],
  ["snapshots-disabled", "Snapshots deshabilitados"],
  ["legacy-listener", "Fallback legacy activo"],
]);

const isSource = (text: string): text is keyof typeof SOURCE_LABELS => Object.hasOwn(SOURCE_LABELS, text);

export function buildCatalogSnapshotLoadRecord(source: SnapshotLoadSource): CatalogSnapshotLoadRecord {
  const { loadedFrom = "legacy", durationMs = 0, timestamp } = source;
  const reason = toText(source.fallbackReason).trim();
  return {
    module: "publicCatalogSnapshots",
    loadedFrom: isSource(loadedFrom) ? loadedFrom : "legacy",
    sourceLabel: isSource(loadedFrom) ? SOURCE_LABELS[loadedFrom] : "Desconocido",
    snapshotVersion: toText(source.snapshotVersion).slice(0, 80),
    generatedAt: toText(source.generatedAt).slice(0, 40),
    fallbackReason: toText(source.fallbackReason).slice(0, 80),
    fallbackReasonLabel: REASON_LABELS.get(reason) ?? (reason || "Sin detalle"),
    catalogId: toText(source.catalogId).trim().slice(0, 180),
    route: (toText(source.route).split("?")[0] ?? "").slice(0, 120),
    durationMs: Math.max(0, Math.round(durationMs) || 0),
    timestamp: timestamp || new Date().toISOString(),
  };
}

function logCatalogSnapshotLoadSource(source: SnapshotLoadSource): CatalogSnapshotLoadRecord {
  const record = buildCatalogSnapshotLoadRecord(source);
  quorviLogger.info("catalog snapshot load source", record);
  return record;
}

type LoadedCatalog = Pick<SnapshotLoadSource, "snapshotVersion" | "generatedAt"> & { id?: string };

/**
 * Starts measuring how a page loads its catalog. The returned function logs each copy with its source and the time it
 * took.
 */
export function startCatalogLoadLog() {
  const start = performance.now();
  return (loadedFrom: "snapshot" | "legacy", catalog: LoadedCatalog = {}, fallbackReason = "") => {
    const { id: catalogId, snapshotVersion, generatedAt } = catalog;
    const route = globalThis.location?.pathname;
    const durationMs = performance.now() - start;
    logCatalogSnapshotLoadSource({
      loadedFrom,
      fallbackReason,
      catalogId,
      snapshotVersion,
      generatedAt,
      route,
      durationMs,
    });
  };
}
