/*
 * Turns component names into registry ids, picks the layout that a use displays, and maps a use's
 * status to its label and tone. Registries and uses arrive as loosely typed stored data, so they
 * pass through the normalizers before anything is read from them.
 */
import { toFields } from "../../../core/rules/cloudValues";
import { slugify } from "../../../core/rules/text";
import {
  type getPremiumComponentInstanceStatus,
  resolvePremiumComponentInstance,
} from "../../../store-design/componentInstances";
import { findFreeId } from "../../../store-design/componentProperties";
import { normalizePremiumComponentRegistry } from "../../../store-design/components";
import { normalizePremiumLayoutTree, type PremiumLayoutTree } from "../../../store-design/layoutTree";
import type { StatusTone } from "../../../ui/controls/statusTones";

const LONGEST_COMPONENT_ID = 72;

/**
 * The cut comes before the fallback, so a name whose slug is empty, such as "¡!", becomes
 * "componente".
 */
export const slugifyPremiumComponentId = (name: string): string =>
  slugify(name).slice(0, LONGEST_COMPONENT_ID) || "componente";

export function uniquePremiumComponentId(registry: unknown, name: string): string {
  const taken = new Set(normalizePremiumComponentRegistry(registry).components.map(({ id }) => id));
  return findFreeId(slugifyPremiumComponentId(name), taken, "first");
}

/** Returns the layout that a use of a component shows, or null when it shows nothing. */
export function resolvePremiumInstanceLayout(registry: unknown, instance?: object | null): PremiumLayoutTree | null {
  if (!instance) return null;
  const { layout, resolvedLayout } = toFields(instance);
  // The order decides: the use's own layout, then its resolved one, then what the registry gives
  // for its component.
  const own = [layout, resolvedLayout].map((stored) => normalizePremiumLayoutTree(stored));
  const layouts = [...own, resolvePremiumComponentInstance(registry, instance).layout];
  // Normalizing gives a tree even for an absent layout, so emptiness is judged by its sections.
  return layouts.find(({ sections }) => sections.length > 0) ?? null;
}

type InstanceStatus = ReturnType<typeof getPremiumComponentInstanceStatus>;

/**
 * Typed as a Record, so a new status fails to compile until it has a label and a tone.
 */
const STATUSES: Record<InstanceStatus, { label: string; tone: StatusTone }> = {
  current: { label: "Actualizado", tone: "success" },
  outdated: { label: "Cambio global disponible", tone: "warning" },
  detached: { label: "Desacoplado", tone: "neutral" },
  missing: { label: "Componente no disponible", tone: "danger" },
};

export const premiumComponentStatusLabel = (status: InstanceStatus): string => STATUSES[status].label;
export const premiumComponentStatusTone = (status: InstanceStatus): StatusTone => STATUSES[status].tone;
