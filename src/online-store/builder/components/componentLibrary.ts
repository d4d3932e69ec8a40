import { type Fields, toFields } from "../../../core/rules/cloudValues";
import {
  detachPremiumComponentInstance,
  type PremiumComponentInstance,
  type PremiumDetachedInstance,
} from "../../../store-design/componentInstances";
import { findFreeId, type PremiumComponentValue } from "../../../store-design/componentProperties";
import {
  getPremiumComponentDefinition,
  normalizePremiumComponentRegistry,
  type PremiumComponentDefinition,
  type PremiumComponentRegistry,
  premiumComponentLimits,
  upsertPremiumComponentDefinition,
} from "../../../store-design/components";
import { countPremiumLayoutNodes, type PremiumLayoutTree } from "../../../store-design/layoutTree";
import { listPremiumLayoutNodes } from "../layout/layoutNodes";
import { derivePremiumComponentContract } from "./componentContract";
import { slugifyPremiumComponentId, uniquePremiumComponentId } from "./componentIds";

type Registry = PremiumComponentRegistry;
type Definition = PremiumComponentDefinition;

/** The result of a change to the owner's components. */
export interface ComponentChange {
  registry: Registry;
  /** The component as the registry has it now; null when the registry has none with this id. */
  definition: Definition | null;
  /** Why nothing was changed; empty when the change was made. */
  refusal: string;
}

/** Describes a change to the component that keeps the registry. */
export interface PremiumRegistryChange {
  type:
    | "create"
    | "remove"
    | "update-layout"
    | "add-variant"
    | "update-variant-property"
    | "reset-variant-property"
    | "set-default-variant";
  /** The component as it is now; null when it doesn't exist. */
  definition: PremiumComponentDefinition | null;
  variantId?: string;
}

/** A component as it is to be written. The registry completes the properties that are derived from a layout. */
type Wanted = Omit<Definition, "revision" | "properties"> & { revision?: number; properties: readonly object[] };

/** Writes a component, or refuses it as a whole if the registry would drop a part of it. */
function write(registry: Registry, wanted: Wanted): ComponentChange {
  const current = normalizePremiumComponentRegistry(registry);
  const next = upsertPremiumComponentDefinition(current, wanted);
  const written = getPremiumComponentDefinition(next, wanted.id);
  const refusal = next === current ? explainFull(current, wanted) : findLoss(wanted, written);
  if (refusal) return { registry: current, definition: getPremiumComponentDefinition(current, wanted.id), refusal };
  return { registry: next, definition: written, refusal };
}

function explainFull({ components }: Registry, { id, name }: Wanted): string {
  const isNew = components.every((component) => component.id !== id);
  if (isNew && components.length >= premiumComponentLimits.maxDefinitions) {
    return `«${name}» no se agregó: ya tienes ${components.length} componentes globales, el máximo. Elimina uno que no uses.`;
  }
  return `«${name}» no se guardó: tus componentes globales ocupan todo el espacio que hay para ellos. Elimina uno que no uses.`;
}

function findLoss(wanted: Wanted, written: Definition | null): string {
  const { name, variants, layout } = wanted;
  if (variants.length > premiumComponentLimits.maxVariants) {
    return `«${name}» ya tiene ${premiumComponentLimits.maxVariants} variantes, el máximo.`;
  }
  const isWhole =
    written &&
    countPremiumLayoutNodes(written.layout) === countPremiumLayoutNodes(layout) &&
    (["properties", "slots", "variants", "bindings"] as const).every(
      (part) => written[part].length === wanted[part].length,
    );
  if (isWhole) return "";
  return `«${name}» no se guardó: es demasiado grande para un componente global y perdería contenido. Acorta sus textos o divídelo en dos.`;
}

export function createComponent(registry: Registry, typedName: string, layout: PremiumLayoutTree): ComponentChange {
  const name = typedName.trim() || "Componente global";
  return write(registry, {
    ...derivePremiumComponentContract(layout),
    id: uniquePremiumComponentId(registry, name),
    name,
    layout,
    description: "Creado desde el layout seleccionado.",
    variants: [{ id: "base", label: "Base", propertyValues: {} }],
    defaultVariantId: "base",
  });
}

/**
 * Replaces a component's layout. Its uses keep the values that they set themselves, and take over the layout when the
 * owner updates them.
 */
export function replaceStructure(
  registry: Registry,
  definition: Definition,
  layout: PremiumLayoutTree,
): ComponentChange {
  const derived = derivePremiumComponentContract(layout, definition.bindings);
  const nodeIds = new Set(listPremiumLayoutNodes(layout).map(({ id }) => id));
  const alive = definition.bindings.filter(({ nodeId }) => nodeIds.has(nodeId));
  const properties = mergeById(
    definition.properties.filter(
      ({ id }) =>
        alive.some(({ propertyId }) => propertyId === id) || derived.properties.some((property) => property.id === id),
    ),
    derived.properties,
    ({ defaultValue, maxLength }) => ({ defaultValue, maxLength }),
  );
  const isBound = ({ nodeId, target }: Definition["bindings"][number]) =>
    alive.some((binding) => binding.nodeId === nodeId && binding.target === target);
  return write(registry, {
    ...definition,
    revision: definition.revision + 1,
    layout,
    properties,
    slots: mergeById(definition.slots, derived.slots, ({ label }) => ({ label })),
    bindings: [...alive, ...derived.bindings.filter((binding) => !isBound(binding))],
  });
}

/** Returns the old entries, updated from new ones with the same id, followed by the remaining new ones. */
function mergeById<Entry extends { id: string }, Added extends { id: string }>(
  entries: readonly Entry[],
  added: readonly Added[],
  takeOver: (entry: Added) => Partial<Entry>,
): (Entry | Added)[] {
  const refreshed = entries.map((entry) => {
    const same = added.find(({ id }) => id === entry.id);
    return same ? { ...entry, ...takeOver(same) } : entry;
  });
  return [...refreshed, ...added.filter(({ id }) => entries.every((entry) => entry.id !== id))];
}

const changeDefinition = (registry: Registry, definition: Definition, changes: Partial<Definition>) =>
  write(registry, { ...definition, ...changes, revision: definition.revision + 1 });

export function addVariant(registry: Registry, definition: Definition, typedName: string) {
  const label = typedName.trim();
  const taken = new Set(definition.variants.map((variant) => variant.id));
  const id = findFreeId(slugifyPremiumComponentId(label), taken, "first");
  const variants = [...definition.variants, { id, label, propertyValues: {} }];
  return { ...changeDefinition(registry, definition, { variants }), variantId: id };
}

/** Sets a property of a variant. Without a value, the variant shows the component's own again. */
export function setVariantValue(
  registry: Registry,
  definition: Definition,
  variantId: string,
  propertyId: string,
  value?: PremiumComponentValue,
): ComponentChange {
  const variants = definition.variants.map((variant) =>
    variant.id === variantId
      ? { ...variant, propertyValues: setOrRemove(variant.propertyValues, propertyId, value) }
      : variant,
  );
  return changeDefinition(registry, definition, { variants });
}

export function setOrRemove(
  values: Readonly<Record<string, PremiumComponentValue>>,
  id: string,
  value?: PremiumComponentValue,
): Record<string, PremiumComponentValue> {
  const { [id]: _, ...others } = values;
  return value === undefined ? others : { ...others, [id]: value };
}

export const setDefaultVariant = (registry: Registry, definition: Definition, defaultVariantId: string) =>
  changeDefinition(registry, definition, { defaultVariantId });

/** Removes a component. Sections that use it stay on their pages, and can be detached from it. */
export const removeComponent = (registry: Registry, { id }: Definition): Registry =>
  normalizePremiumComponentRegistry({ components: registry.components.filter((component) => component.id !== id) });

export type StoredInstance = PremiumComponentInstance | PremiumDetachedInstance;

/** Completes a stored use of a component: an imported draft can contain half a record. */
export function readStoredInstance(stored: Fields): StoredInstance {
  if (stored.detached === true) return stored as unknown as PremiumDetachedInstance;
  const props = toFields(stored.props);
  return { ...stored, props, slots: toFields(stored.slots), detached: false } as PremiumComponentInstance;
}

/** Makes a use independent of its component. If the component is gone, the use keeps the layout that it shows. */
export function detachInstance(
  registry: Registry,
  instance: PremiumComponentInstance,
  shown: PremiumLayoutTree,
): PremiumDetachedInstance {
  const detached = detachPremiumComponentInstance(registry, instance);
  if (detached.status === "detached" && "detached" in detached) return detached;
  return {
    status: "detached",
    detached: true,
    instanceId: instance.instanceId,
    sourceComponentId: instance.componentId,
    sourceComponentRevision: instance.componentRevision,
    layout: shown,
  };
}
