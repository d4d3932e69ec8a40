/*
 * Builds, updates, resolves and detaches the uses of a component, and tells how a use stands
 * against the registry. A use stores its own choices only, and buildInstance checks them against
 * the component both when a use is created and when it is read again. Resolving lays those choices
 * over the variant's values and the defaults, then writes the result into a copy of the
 * component's layout. Detaching keeps that resolved layout, after which the registry no longer
 * matters. No state is held here, so callers store what is returned.
 */
import { type Fields, isRecord, toFields } from "../core/rules/cloudValues";
import { type PremiumComponentValues, pickPremiumComponentValues } from "./componentProperties";
import {
  getPremiumComponentDefinition,
  normalizePremiumComponentDefinition,
  normalizePremiumComponentSlotNodes,
  type PremiumComponentDefinition,
  type PremiumSlotNode,
  premiumComponentLimits,
} from "./components";
import {
  measurePremiumLayoutBytes,
  normalizePremiumLayoutTree,
  type PremiumLayoutNode,
  type PremiumLayoutTree,
} from "./layoutTree";
import { idOf, numberOf, wholeOf } from "./settingReaders";

/**
 * Keyed by slot id. A missing key means that the use sets nothing there, while an empty list means
 * that the slot is to stay empty.
 */
type SlotContents = Record<string, PremiumSlotNode[]>;

/** One use of a component, with the values that it sets itself. */
export interface PremiumComponentInstance {
  instanceId: string;
  componentId: string;
  /** The revision of the component when this use was last updated from it. */
  componentRevision: number;
  variantId: string;
  props: PremiumComponentValues;
  slots: SlotContents;
  detached: false;
}

/** A use that no longer follows its component and keeps the layout that it had. */
export interface PremiumDetachedInstance {
  status: "detached";
  detached: true;
  instanceId: string;
  sourceComponentId: string;
  sourceComponentRevision: number;
  layout: PremiumLayoutTree;
}

interface InstanceChoices {
  instanceId?: unknown;
  variantId?: unknown;
  props?: unknown;
  slots?: unknown;
}

export function createPremiumComponentInstance(
  definition: unknown,
  choices: InstanceChoices = {},
): PremiumComponentInstance {
  return buildInstance(normalizePremiumComponentDefinition(definition), choices);
}

function buildInstance(component: PremiumComponentDefinition, choices: InstanceChoices): PremiumComponentInstance {
  const given = toFields(choices.slots);
  // Going through the component's slots, not the given ones, drops contents for slots that it
  // doesn't have.
  const filled = component.slots.filter(({ id }) => Object.hasOwn(given, id));
  const contents = filled.map(({ id, accepts, maxItems }) => [
    id,
    normalizePremiumComponentSlotNodes(given[id], accepts, maxItems),
  ]);
  // The component id and revision come from the component, not from the choices, so rebuilding a
  // stored use brings it up to date. An unknown variant gives way to the default one.
  return fitInstance({
    instanceId: idOf(`instance-${component.id}`)(choices.instanceId),
    componentId: component.id,
    componentRevision: component.revision,
    variantId: component.variants.find(({ id }) => id === choices.variantId)?.id ?? component.defaultVariantId,
    props: pickPremiumComponentValues(component.properties, choices.props),
    slots: Object.fromEntries(contents),
    detached: false,
  });
}

/** Shortens a use that is too large. The contents of slots are removed first, since they take the most space. */
function fitInstance(instance: PremiumComponentInstance): PremiumComponentInstance {
  const fitted = { ...instance, props: { ...instance.props }, slots: { ...instance.slots } };
  while (measurePremiumLayoutBytes(fitted) > premiumComponentLimits.maxInstanceSerializedBytes) {
    const slot = Object.keys(fitted.slots).at(-1);
    // Deletes the key instead of emptying the list, so the slot shows its default nodes again when
    // resolved. Own values go only once no slots are left.
    if (slot !== undefined) delete fitted.slots[slot];
    else delete fitted.props[Object.keys(fitted.props).at(-1) ?? ""];
  }
  return fitted;
}

/** Changes what this use sets itself. It isn't updated from its component, since the owner decides when. */
export function updatePremiumComponentInstance(
  definition: unknown,
  instance: PremiumComponentInstance,
  patch: Omit<InstanceChoices, "instanceId">,
): PremiumComponentInstance {
  // A patch replaces props or slots as a whole. Patching slots with { more: [] } keeps the props
  // but forgets the contents of other slots.
  const updated = createPremiumComponentInstance(definition, { ...instance, ...patch });
  // Building stamps the component's present revision, so the earlier one is put back. A use made
  // at revision 1 and edited while the component is at 2 stays at 1.
  const componentRevision = wholeOf(1, 1_000_000, updated.componentRevision)(instance.componentRevision);
  return { ...updated, componentRevision };
}

/**
 * The fallback of 0 lies below 1, the lowest revision of a component, so a use without a readable
 * revision counts as outdated.
 */
const readRevision = numberOf(0, 1_000_000, 0);
const isDetached = (instance: Fields) => instance.detached === true;

/** Returns the use, updated to the component's present state, or null when the component no longer exists. */
export function normalizePremiumComponentInstanceAgainstRegistry(
  registry: unknown,
  instance: unknown,
): PremiumComponentInstance | PremiumDetachedInstance | null {
  const stored = toFields(instance);
  if (isDetached(stored)) return structuredClone(stored) as unknown as PremiumDetachedInstance;
  const component = getPremiumComponentDefinition(registry, stored.componentId);
  // Choices that the component no longer knows are lost here, and the use takes its present
  // revision.
  return component && buildInstance(component, stored);
}

/** What a use of a component shows. */
export type PremiumResolvedComponent =
  | {
      status: "resolved";
      instanceId: string;
      componentId: string;
      componentRevision: number;
      variantId: string;
      /** All values that apply, including those that this use sets itself. */
      props: PremiumComponentValues;
      propOverrides: PremiumComponentValues;
      slots: SlotContents;
      slotOverrides: SlotContents;
      layout: PremiumLayoutTree;
    }
  | { status: "detached"; instanceId: string; layout: PremiumLayoutTree }
  | { status: "missing_component"; layout: PremiumLayoutTree };

export function resolvePremiumComponentInstance(registry: unknown, instance: unknown): PremiumResolvedComponent {
  const stored = toFields(instance);
  if (isDetached(stored) && isRecord(stored.layout)) {
    const instanceId = idOf("detached-instance")(stored.instanceId);
    return { status: "detached", instanceId, layout: normalizePremiumLayoutTree(stored.layout) };
  }
  // A detached use that gets this far has no usable layout. It skips the registry and resolves to
  // an empty tree, like a use whose component is gone.
  const component = isDetached(stored) ? null : getPremiumComponentDefinition(registry, stored.componentId);
  if (!component) return { status: "missing_component", layout: normalizePremiumLayoutTree([]) };

  const { instanceId, variantId, props: propOverrides, slots: slotOverrides } = buildInstance(component, stored);
  const variant = component.variants.find(({ id }) => id === variantId);
  const defaults = component.properties.map(({ id, defaultValue }) => [id, defaultValue]);
  // Later spreads win: a default "Hola" gives way to the variant's "Rebajas", and that to the
  // use's own "Nuevo". Since the defaults name each property, all of them end up with a value.
  const wanted = { ...Object.fromEntries(defaults), ...variant?.propertyValues, ...propOverrides };
  const props = pickPremiumComponentValues(component.properties, wanted);
  const contents = component.slots.map(({ id, defaultNodes }): [string, PremiumSlotNode[]] => [
    id,
    Object.hasOwn(slotOverrides, id) ? (slotOverrides[id] ?? []) : defaultNodes,
  ]);
  const slots = Object.fromEntries(contents);
  // The filled layout is normalized again, because a bound value may not suit its target and slot
  // contents may repeat an id. In the tests, "muchos" bound to props.limit ends as 12, and a
  // second "title" becomes "title-2".
  return {
    status: "resolved",
    instanceId,
    componentId: component.id,
    componentRevision: component.revision,
    variantId,
    props,
    propOverrides,
    slots,
    slotOverrides,
    layout: normalizePremiumLayoutTree(fillNodes(component.layout.sections, component, props, new Map(contents))),
  };
}

/** Puts the values into the component's own nodes, but never into what a use has put into a slot. */
function fillNodes(
  nodes: readonly PremiumLayoutNode[],
  component: PremiumComponentDefinition,
  props: PremiumComponentValues,
  slots: ReadonlyMap<string, PremiumSlotNode[]>,
): unknown[] {
  return nodes.flatMap((node): unknown[] => {
    // One slot node can give way to several nodes or to none, the latter also when the component
    // has no such slot.
    if (node.nodeType === "element" && node.kind === "slot") return slots.get(node.props.slotId) ?? [];
    const filled: Fields = { ...node };
    for (const { nodeId, target, propertyId } of component.bindings) {
      // Splits "props.text" into the record "props" and its field "text". The record is copied
      // before it changes, since the node still belongs to the component. If two bindings share a
      // node and a target, the later one wins.
      const [part = "", member = ""] = target.split(".");
      if (nodeId === node.id) filled[part] = { ...toFields(filled[part]), [member]: props[propertyId] };
    }
    if ("children" in node) filled.children = fillNodes(node.children, component, props, slots);
    return [filled];
  });
}

/** Detaches a use, which then keeps its layout whatever happens to the component. */
export function detachPremiumComponentInstance(
  registry: unknown,
  instance: unknown,
): PremiumDetachedInstance | PremiumResolvedComponent {
  const resolved = resolvePremiumComponentInstance(registry, instance);
  // There is no layout to freeze for a missing component, so callers must check the status of what
  // they get.
  if (resolved.status !== "resolved") return resolved;
  // The revision is the registry's present one, not the one stored in the use, since the layout
  // was built from it.
  return {
    status: "detached",
    detached: true,
    instanceId: resolved.instanceId,
    sourceComponentId: resolved.componentId,
    sourceComponentRevision: resolved.componentRevision,
    layout: resolved.layout,
  };
}

export function getPremiumComponentInstanceStatus(
  registry: unknown,
  instance: unknown,
): "detached" | "current" | "outdated" | "missing" {
  const stored = toFields(instance);
  if (isDetached(stored)) return "detached";
  const component = getPremiumComponentDefinition(registry, stored.componentId);
  if (!component) return "missing";
  // Any difference counts, even when the use has the higher revision.
  return readRevision(stored.componentRevision) === component.revision ? "current" : "outdated";
}
