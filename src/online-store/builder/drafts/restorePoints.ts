import { type Fields, isRecord } from "../../../core/rules/cloudValues";
import { asArray, countOf, cutText, sanitizePlainText, slugify, toText } from "../../../core/rules/text";
import { changePremiumBuilder } from "../../../store-design/editing/documentChanges";
import { normalizePremiumStoreConfig, type PremiumStoreConfig } from "../../../store-design/storeConfig";
import { type PremiumDraftSummary, summarizePremiumRestoreSnapshot } from "./draftSummary";
import { isSameDesign } from "./sameDesign";

/** The whole online store at one moment of its design. Lists of restore points begin with the newest. */
export interface PremiumRestorePoint {
  id: string;
  label: string;
  /** What the designer was doing when it made the point. */
  source: string;
  createdAt: string;
  summary: PremiumDraftSummary;
  snapshot: PremiumStoreConfig;
}

type PremiumRestorePointOptions = Partial<Pick<PremiumRestorePoint, "id" | "label" | "source" | "createdAt">>;

export const MAX_RESTORE_POINTS = 12;

/** The source of a point with unsaved work, made when the owner went back to another one. */
export const BEFORE_RESTORING = "antes-restaurar";

const premiumRestorePointSourceLabels: Readonly<Record<string, string>> = {
  inicial: "Inicial",
  manual: "Manual",
  guardado: "Guardado",
  publicado: "Publicado",
  "antes-plantilla": "Antes de plantilla",
  "antes-paquete": "Antes de paquete",
  "antes-plantilla-pagina": "Antes de plantilla de pagina",
  "antes-importar-borrador": "Antes de importar borrador",
  "antes-eliminar-pagina": "Antes de eliminar pagina",
  [BEFORE_RESTORING]: "Antes de restaurar",
};

export function getRestorePointSourceLabel(source: unknown): string {
  const name = readSource(source);
  return (Object.hasOwn(premiumRestorePointSourceLabels, name) && premiumRestorePointSourceLabels[name]) || "Local";
}

const readSource = (source: unknown): string => slugify(source) || "manual";

export function createPremiumRestorePoint(
  config: unknown,
  store: Fields,
  options: PremiumRestorePointOptions = {},
): PremiumRestorePoint {
  const snapshot = normalizePremiumStoreConfig(config, store);
  const time = Date.parse(toText(options.createdAt)) || Date.now();
  const source = readSource(options.source);
  return {
    id: slugify(options.id || `${source}-${time}`) || "session-version",
    label: sanitizePlainText(options.label, 80) || "Punto de restauracion",
    source,
    createdAt: new Date(time).toISOString(),
    summary: summarizePremiumRestoreSnapshot(snapshot, store),
    snapshot,
  };
}

/** Returns null for an entry without anything to restore. */
function normalizePremiumRestorePoint(entry: unknown, store: Fields): PremiumRestorePoint | null {
  if (!isRecord<PremiumRestorePoint>(entry) || !isRecord(entry.snapshot)) return null;
  return createPremiumRestorePoint(entry.snapshot, store, entry);
}

export function normalizePremiumRestorePoints(
  list: unknown,
  store: Fields,
  limit = MAX_RESTORE_POINTS,
): PremiumRestorePoint[] {
  const points = new Map<string, PremiumRestorePoint>();
  for (const entry of asArray(list)) {
    if (points.size >= Math.max(1, limit)) break;
    const point = normalizePremiumRestorePoint(entry, store);
    if (point && !points.has(point.id)) points.set(point.id, point);
  }
  return [...points.values()];
}

export function addPremiumRestorePoint(
  list: unknown,
  config: unknown,
  store: Fields,
  { id, label, source }: PremiumRestorePointOptions = {},
): PremiumRestorePoint[] {
  const points = normalizePremiumRestorePoints(list, store);
  const ownId = id || `${source || "manual"}-${Date.now()}-${points.length + 1}`;
  const point = createPremiumRestorePoint(config, store, { id: ownId, label, source });
  return [point, ...points.filter((other) => other.id !== point.id)].slice(0, MAX_RESTORE_POINTS);
}

/** Returns the store as it was at that point. To continue with it, use `restorePremiumDraft`. */
function getPremiumRestorePointSnapshot(list: unknown, id: unknown, store: Fields): PremiumStoreConfig | null {
  const point = asArray(list).find((entry) => isRecord(entry) && entry.id === toText(id));
  return isRecord(point) && isRecord(point.snapshot) ? normalizePremiumStoreConfig(point.snapshot, store) : null;
}

/**
 * Returns the draft that the owner continues with after going back to a point, or null when the point is gone. Only the
 * design goes back: whether the store is open, its address, its review and what buyers see stay as they are now.
 */
export function restorePremiumDraft(
  list: unknown,
  id: unknown,
  present: PremiumStoreConfig,
  store: Fields,
): PremiumStoreConfig | null {
  const snapshot = getPremiumRestorePointSnapshot(list, id, store);
  if (!snapshot) return null;
  // If another version was published since then, the restored design is no longer the one that buyers see.
  const isOutdated = snapshot.builder?.publish.version !== present.builder?.publish.version;
  const builder = snapshot.builder && isOutdated ? changePremiumBuilder(snapshot.builder, {}) : snapshot.builder;
  return normalizePremiumStoreConfig({ ...keepStoreState(snapshot, present), builder }, store);
}

/** Combines an earlier design with the present state of the store: whether it is open, its review and its addresses. */
export function keepStoreState(design: PremiumStoreConfig, present: PremiumStoreConfig): PremiumStoreConfig {
  const { enabled, published, noindex, mode, status, approved, approvalStatus } = present;
  const { premiumStoreApproval, audit, slug, domain, customDomain } = present;
  const kept = { enabled, published, noindex, mode, status, approved, approvalStatus, premiumStoreApproval, audit };
  return { ...design, ...kept, slug, domain, customDomain };
}

const COMPARED = {
  brandName: "Marca",
  pageCount: "Paginas",
  sectionCount: "Secciones",
  visibleSectionCount: "Secciones visibles",
  activePageId: "Pagina activa",
  publishStatus: "Estado",
  deviceMode: "Vista",
} as const satisfies Partial<Record<keyof PremiumDraftSummary, string>>;

const comparedFields = Object.entries(COMPARED).map(([id, label]) => ({ id: id as keyof typeof COMPARED, label }));

const formatRestoreComparisonValue = (value: unknown): string => cutText(toText(value), 80) || "Sin dato";

interface PremiumRestorePointComparison {
  ok: boolean;
  isSame: boolean;
  changedCount: number;
  differences: { id: string; label: string; current: string; target: string }[];
  summary: string;
}

export function comparePremiumRestorePoint(
  point: Partial<PremiumRestorePoint>,
  present: unknown,
  store: Fields,
): PremiumRestorePointComparison {
  if (!point.snapshot) {
    const summary = "Este punto no tiene snapshot restaurable.";
    return { ok: false, isSame: false, changedCount: 0, differences: [], summary };
  }
  const now = summarizePremiumRestoreSnapshot(present, store);
  const then = point.summary ?? summarizePremiumRestoreSnapshot(point.snapshot, store);
  const differences = comparedFields
    .map(({ id, label }) => ({
      id,
      label,
      current: formatRestoreComparisonValue(now[id]),
      target: formatRestoreComparisonValue(then[id]),
    }))
    .filter(({ current, target }) => current !== target);
  const changedCount = differences.length;
  const isSame = changedCount === 0 && isSameDesign(point.snapshot, normalizePremiumStoreConfig(present, store));
  const summary =
    changedCount > 0
      ? `${countOf(changedCount, "diferencia", "diferencias")} frente al borrador actual.`
      : isSame
        ? "Este punto coincide con el borrador actual."
        : "Tiene las mismas páginas y secciones, con otros textos, otro orden u otro estilo.";
  return { ok: true, isSame, changedCount, differences, summary };
}
