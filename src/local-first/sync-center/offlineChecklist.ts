/*
 * Keeps the ticks of a trial day offline on the device, one checklist for each store. Reading and
 * saving both pass through `normalize`, so a checklist that leaves here has exactly the ids of
 * OFFLINE_CHECKLIST_STEPS, each true or false. A toggle builds the new checklist from the one the
 * caller holds, saves it and returns it.
 */
import { toFields } from "../../core/rules/cloudValues";
import { readStoredJson, writeStored } from "../../core/runtime/deviceStorage";

/** How a shop tries out a day without a network, before there is one. */
export const OFFLINE_CHECKLIST_STEPS = Object.freeze([
  { id: "prepare", label: "Preparar Quorvi para usar sin conexion" },
  { id: "backup", label: "Exportar copia de seguridad" },
  { id: "airplane", label: "Activar modo avion" },
  { id: "reopen", label: "Cerrar y volver a abrir Quorvi" },
  { id: "pos", label: "Probar POS, inventario y clientes" },
  { id: "orders", label: "Probar pedidos, finanzas y pendientes" },
  { id: "online", label: "Desactivar modo avion y revisar sincronizacion" },
] as const);

export const ONLINE_ONLY_FEATURES = Object.freeze([
  "99Envios y cotizaciones reales",
  "Pagos y Mercado Pago",
  "Soporte/chat en tiempo real",
  "Publicacion de catalogo online",
  "Sincronizacion cloud",
] as const);

export type OfflineChecklistStep = (typeof OFFLINE_CHECKLIST_STEPS)[number]["id"];
export type OfflineChecklist = Record<OfflineChecklistStep, boolean>;

/**
 * Without a store id the ticks go under `local`.
 */
const getKey = (storeId: string) => `quorvi-offline-airplane-checklist-${storeId || "local"}`;

/**
 * Only a stored `true` counts: missing steps and values such as "true" or 1 read as false, and ids
 * that aren't in the list are dropped.
 */
const normalize = (stored: unknown) =>
  Object.fromEntries(OFFLINE_CHECKLIST_STEPS.map(({ id }) => [id, toFields(stored)[id] === true])) as OfflineChecklist;

export const readOfflineChecklist = (storeId: string): OfflineChecklist => normalize(readStoredJson(getKey(storeId)));

function saveOfflineChecklist(storeId: string, checklist: Partial<OfflineChecklist>): OfflineChecklist {
  const saved = normalize(checklist);
  writeStored(getKey(storeId), JSON.stringify(saved));
  return saved;
}

export function toggleOfflineChecklistStep(
  storeId: string,
  checklist: OfflineChecklist,
  stepId: OfflineChecklistStep,
): OfflineChecklist {
  // The stored copy isn't read again, so the caller has to pass its newest checklist: a stale one
  // would write back older ticks.
  return saveOfflineChecklist(storeId, { ...checklist, [stepId]: !checklist[stepId] });
}

export function isOfflineChecklistComplete(checklist: OfflineChecklist): boolean {
  return OFFLINE_CHECKLIST_STEPS.every(({ id }) => checklist[id]);
}
