/*
 * Turns data of any shape into components with unique ids, lists within their limits and a bounded
 * size. Reading a registry normalizes its definitions one by one, renames repeated ids and skips
 * what doesn't fit. Lookups and writes start from such a registry, and a write normalizes its
 * result again to see whether all components survived. Within a definition, properties are read
 * before variants and bindings, which refer to them by id. Bad input is replaced by a fallback or
 * dropped, not reported.
 */
import { toFields } from "../core/rules/cloudValues";
import { toText } from "../core/rules/text";
import {
  findFreeId,
  normalizePremiumComponentProperty,
  type PremiumComponentProperty,
  type PremiumComponentValues,
  pickPremiumComponentValues,
  renameRepeated,
} from "./componentProperties";
import { type PremiumLayoutElementKind, premiumLayoutElementKinds } from "./layoutNodes";
import {
  measurePremiumLayoutBytes,
  normalizePremiumLayoutTree,
  type PremiumContainerNode,
  type PremiumElementNode,
  type PremiumLayoutTree,
} from "./layoutTree";
import { readOnce } from "./readOnce";
import { idOf, listOf, textOf, wholeOf } from "./settingReaders";

/**
 * The owner's components: layouts that are designed once and used on many pages. Each use follows its component, and
 * can set the component's properties and fill its slots.
 */
export interface PremiumComponentRegistry {
  version: 1;
  components: PremiumComponentDefinition[];
}

export interface PremiumComponentDefinition {
  id: string;
  name: string;
  description: string;
  /** Grows with each change, so that a use knows when it is outdated. */
  revision: number;
  layout: PremiumLayoutTree;
  properties: PremiumComponentProperty[];
  slots: PremiumComponentSlot[];
  variants: PremiumComponentVariant[];
  /** Empty when there are no variants. */
  defaultVariantId: string;
  /**
   * Each names a property of this component. A binding to a node that the layout doesn't have is
   * kept, but has no effect.
   */
  bindings: PremiumComponentBinding[];
}

/** A place in the layout for contents that each use provides. */
export interface PremiumComponentSlot {
  id: string;
  label: string;
  accepts: SlotContent[];
  maxItems: number;
  /** Only a hint for the editor. */
  minItems: number;
  /** Shown when a use provides nothing. */
  defaultNodes: PremiumSlotNode[];
}

type SlotContent = "container" | Exclude<PremiumLayoutElementKind, "slot">;
export type PremiumSlotNode = PremiumContainerNode | PremiumElementNode;

/** Values for several properties, under one name. */
interface PremiumComponentVariant {
  id: string;
  label: string;
  /**
   * May cover just some of the properties. The others keep their defaults.
   */
  propertyValues: PremiumComponentValues;
}

/** Says which part of a node shows the value of a property. */
interface PremiumComponentBinding {
  nodeId: string;
  target: (typeof premiumComponentBindingTargets)[number];
  propertyId: string;
}

/**
 * Each target is a record of the node and one field in it, joined by a single dot, and filling a
 * layout relies on that form. Bindings to a target that isn't listed here are dropped on reading.
 */
export const premiumComponentBindingTargets = [
  "props.text",
  "props.src",
  "props.alt",
  "props.label",
  "props.href",
  "props.variant",
  "props.sourceId",
  "props.limit",
  "props.columns",
  "props.showSearch",
  "props.showFilters",
  "props.showSort",
  "style.backgroundColor",
  "style.color",
  "style.borderColor",
  "style.borderRadius",
  "style.opacity",
] as const;

/**
 * Sizes are in bytes. The layout's limit must stay well below the definition's, because shortening
 * a definition leaves its layout alone.
 */
export const premiumComponentLimits = {
  maxDefinitions: 24,
  maxProperties: 24,
  maxVariants: 12,
  maxSlots: 12,
  maxBindings: 96,
  maxSlotItems: 24,
  maxDefinitionSerializedBytes: 128 * 1_024,
  maxDefinitionLayoutSerializedBytes: 64 * 1_024,
  maxRegistrySerializedBytes: 256 * 1_024,
  maxInstanceSerializedBytes: 64 * 1_024,
};

/**
 * Runs when the module loads, so the limits must be defined above it. The normalizing function can
 * come later, since function declarations are hoisted.
 */
const readDefinitions = listOf(premiumComponentLimits.maxDefinitions, (stored, index) =>
  normalizePremiumComponentDefinition(stored, { fallbackId: `component-${index + 1}` }),
);

export const normalizePremiumComponentRegistry = readOnce((stored): PremiumComponentRegistry => {
  const registry: PremiumComponentRegistry = { version: 1, components: [] };
  // Starts with the size of the empty registry, so that its own fields count too, and then adds
  // each part instead of measuring the whole list again.
  let size = measurePremiumLayoutBytes(registry);
  for (const definition of readDefinitions(toFields(stored).components)) {
    // Only components that were kept hold an id, so one that was skipped for its size leaves its
    // id free for a later one.
    const taken = new Set(registry.components.map(({ id }) => id));
    const component = { ...definition, id: findFreeId(definition.id, taken, "first") };
    // The extra byte is for the comma between two entries of the serialized list, which the first
    // entry doesn't need.
    const added = measurePremiumLayoutBytes(component) + (taken.size > 0 ? 1 : 0);
    // A smaller component further down may still fit.
    if (size + added > premiumComponentLimits.maxRegistrySerializedBytes) continue;
    registry.components.push(component);
    size += added;
  }
  return registry;
});

export function getPremiumComponentDefinition(registry: unknown, id: unknown): PremiumComponentDefinition | null {
  // Compares with the ids as they are after renaming, so the second of two components "a" is found
  // as "a-2".
  return normalizePremiumComponentRegistry(registry).components.find((component) => component.id === id) ?? null;
}

/** Writes a component into the registry. If it doesn't fit, the registry is returned unchanged. */
export function upsertPremiumComponentDefinition(registry: unknown, definition: unknown): PremiumComponentRegistry {
  const current = normalizePremiumComponentRegistry(registry);
  const given = toFields(definition);
  // The id is settled before the lookup, so that a stored component and its new version are
  // matched in the same form.
  const id = idOf("component")(given.id);
  const existing = current.components.find((component) => component.id === id);
  // Gives 1 for a new component and one more than the present revision for an existing one. It
  // applies when the definition brings no revision of its own.
  const fallbackRevision = (existing?.revision ?? 0) + 1;
  const written = normalizePremiumComponentDefinition({ ...given, id }, { fallbackRevision });
  // An existing component is replaced where it stands, which keeps the order of the list.
  const components = existing
    ? current.components.map((component) => (component === existing ? written : component))
    : [...current.components, written];
  const next = normalizePremiumComponentRegistry({ components });
  // Normalizing may drop another component than the one written, for example a later one that is
  // pushed out when an earlier one grows. One missing id is enough to refuse the whole write.
  const kept = new Set(next.components.map((component) => component.id));
  return components.every((component) => kept.has(component.id)) ? next : current;
}

interface DefinitionFallbacks {
  fallbackId?: string;
  fallbackRevision?: number;
}

const readProperties = listOf(premiumComponentLimits.maxProperties, normalizePremiumComponentProperty);
const readSlots = listOf(premiumComponentLimits.maxSlots, readSlot);

export function normalizePremiumComponentDefinition(
  stored: unknown,
  { fallbackId = "component", fallbackRevision = 1 }: DefinitionFallbacks = {},
): PremiumComponentDefinition {
  const given = toFields(stored);
  // Settles repeated ids before variants and bindings are read. With three properties "x", a
  // binding to "x-3" is valid only because the third already has that id.
  const properties = renameRepeated(readProperties(given.properties), "first");
  const variants = renameRepeated(
    listOf(premiumComponentLimits.maxVariants, (variant, index) => readVariant(variant, index, properties))(
      given.variants,
    ),
    "last",
  );
  // This is the reader, not the list. It is applied below, where the undefined results are
  // filtered out.
  const bindings = listOf(premiumComponentLimits.maxBindings, (binding) => readBinding(binding, properties));
  // An unknown default variant gives way to the first one.
  return fitDefinition({
    id: idOf(fallbackId)(given.id),
    name: textOf(120, "Componente")(given.name),
    description: textOf(500)(given.description),
    revision: wholeOf(1, 1_000_000, fallbackRevision)(given.revision),
    layout: normalizePremiumLayoutTree(given.layout, {
      maxSerializedBytes: premiumComponentLimits.maxDefinitionLayoutSerializedBytes,
    }),
    properties,
    slots: renameRepeated(readSlots(given.slots), "last"),
    variants,
    defaultVariantId: (variants.find(({ id }) => id === given.defaultVariantId) ?? variants[0])?.id ?? "",
    bindings: bindings(given.bindings).filter((binding) => binding !== undefined),
  });
}

function readVariant(stored: unknown, index: number, properties: PremiumComponentProperty[]): PremiumComponentVariant {
  const { id, label, propertyValues } = toFields(stored);
  return {
    id: idOf(`variant-${index + 1}`)(id),
    label: textOf(120, `Variante ${index + 1}`)(label),
    propertyValues: pickPremiumComponentValues(properties, propertyValues),
  };
}

function readBinding(stored: unknown, properties: PremiumComponentProperty[]): PremiumComponentBinding | undefined {
  const given = toFields(stored);
  const nodeId = idOf("")(given.nodeId);
  const propertyId = idOf("")(given.propertyId);
  const target = premiumComponentBindingTargets.find((known) => known === given.target);
  // There is no sensible fallback for a binding, since a guessed node or property would show a
  // value in the wrong place.
  if (!nodeId || !target || !properties.some(({ id }) => id === propertyId)) return undefined;
  return { nodeId, target, propertyId };
}

const SLOT_CONTENTS = ["container", ...premiumLayoutElementKinds.filter((kind) => kind !== "slot")] as const;

function readSlot(stored: unknown, index: number): PremiumComponentSlot {
  const given = toFields(stored);
  const listed: unknown[] = Array.isArray(given.accepts) ? given.accepts : [];
  // The set removes repeats and keeps the order, and an unknown kind flattens to nothing. If
  // nothing is left, the slot accepts text.
  const known = [...new Set(listed)].flatMap((content) => SLOT_CONTENTS.find((kind) => kind === content) ?? []);
  const accepts: SlotContent[] = known.length > 0 ? known : ["text"];
  // Read before the minimum and the default nodes, since both are bounded by it.
  const maxItems = wholeOf(1, premiumComponentLimits.maxSlotItems, 1)(given.maxItems);
  return {
    id: idOf(`slot-${index + 1}`)(given.id),
    label: textOf(120, `Slot ${index + 1}`)(given.label),
    accepts,
    maxItems,
    minItems: wholeOf(0, maxItems, 0)(given.minItems),
    defaultNodes: normalizePremiumComponentSlotNodes(given.defaultNodes, accepts, maxItems),
  };
}

/** Normalizes the contents of a slot and drops what the slot doesn't accept. */
export function normalizePremiumComponentSlotNodes(
  stored: unknown,
  accepts: readonly SlotContent[],
  maxItems: number,
): PremiumSlotNode[] {
  // The list is cut before kinds are checked, so a node that is dropped later has still used a
  // place. With room for 2, an image and two texts leave one text if only text is accepted.
  const children = Array.isArray(stored) ? stored.slice(0, maxItems) : [];
  // The layout reader takes whole trees, so the nodes are wrapped in a container and a section and
  // taken out again. Neither wrapper is part of the result.
  const container = { id: "component-slot-container", nodeType: "container", children };
  const section = { id: "component-slot-section", nodeType: "section", children: [container] };
  const nodes = normalizePremiumLayoutTree([section]).sections[0]?.children[0]?.children ?? [];
  return nodes.filter((node) =>
    accepts.some((content) => content === (node.nodeType === "container" ? "container" : node.kind)),
  );
}

function fitDefinition(definition: PremiumComponentDefinition): PremiumComponentDefinition {
  let fitted = definition;
  // Each pass drops one entry and measures again, so shortening stops as soon as the component
  // fits.
  while (measurePremiumLayoutBytes(fitted) > premiumComponentLimits.maxDefinitionSerializedBytes) {
    fitted = dropLeastNeeded(fitted);
  }
  return fitted;
}

/**
 * Shortens a component that is too large: first its variants, then its slots and properties. The rest always fits,
 * since the layout has its own limit.
 */
function dropLeastNeeded(definition: PremiumComponentDefinition): PremiumComponentDefinition {
  const { variants, slots, properties, bindings } = definition;
  // One variant stays. If the default is dropped, the first that is left takes over: with "v" and
  // "w" and the default "w", the default becomes "v".
  if (variants.length > 1) {
    const kept = variants.slice(0, -1);
    const hasDefault = kept.some(({ id }) => id === definition.defaultVariantId);
    const defaultVariantId = hasDefault ? definition.defaultVariantId : toText(kept[0]?.id);
    return { ...definition, variants: kept, defaultVariantId };
  }
  // A slot node may stay behind in the layout without its slot. It is then replaced by nothing
  // when a use is resolved.
  if (slots.length > 0) return { ...definition, slots: slots.slice(0, -1) };
  // A property goes together with its bindings and its value in the remaining variant, so that
  // nothing refers to an id that is gone.
  const kept = properties.slice(0, -1);
  const isKept = (binding: PremiumComponentBinding) => kept.some(({ id }) => id === binding.propertyId);
  return {
    ...definition,
    properties: kept,
    variants: variants.map((variant) => ({
      ...variant,
      propertyValues: pickPremiumComponentValues(kept, variant.propertyValues),
    })),
    bindings: bindings.filter(isKept),
  };
}
