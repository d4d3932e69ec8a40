import type { PremiumComponentProperty } from "../../../store-design/componentProperties";
import type { PremiumComponentDefinition } from "../../../store-design/components";
import type { PremiumElementNode, PremiumLayoutNode } from "../../../store-design/layoutTree";
import { listPremiumLayoutNodes } from "../layout/layoutNodes";

type Definition = PremiumComponentDefinition;
type Bindings = Definition["bindings"];

/** What each use of a component may set for itself, derived from the component's layout. */
interface PremiumComponentContract {
  properties: Pick<PremiumComponentProperty, "id" | "label" | "type" | "defaultValue" | "maxLength">[];
  bindings: Bindings;
  slots: Definition["slots"];
}

interface ExposedPart {
  id: string;
  label: string;
  type: "text" | "url";
  kind: PremiumElementNode["kind"];
  target: Bindings[number]["target"];
  emptyValue?: string;
}

/** The parts that uses may change. They suit a card, a banner or a price: its words, its picture and its link. */
const EXPOSED: readonly ExposedPart[] = [
  { id: "text", label: "Texto principal", type: "text", kind: "text", target: "props.text" },
  { id: "imageUrl", label: "Imagen", type: "url", kind: "image", target: "props.src" },
  { id: "imageAlt", label: "Texto alternativo", type: "text", kind: "image", target: "props.alt" },
  { id: "buttonLabel", label: "Etiqueta del boton", type: "text", kind: "button", target: "props.label" },
  { id: "buttonHref", label: "Destino del boton", type: "url", kind: "button", target: "props.href", emptyValue: "#" },
];

const USUAL_LENGTH = 500;
const MOST_SLOT_ITEMS = 12;

/**
 * Makes the first element of each kind the one that uses may change. An element that already belongs to a property
 * keeps it: a text that was added above the title must not take over the title's words.
 */
export function derivePremiumComponentContract(layout: unknown, known: Bindings = []): PremiumComponentContract {
  const elements = listPremiumLayoutNodes(layout).filter(isElement);
  const exposed = EXPOSED.flatMap((part) => {
    const { id: propertyId, label, type, kind, target, emptyValue = "" } = part;
    const own = known.filter((binding) => binding.propertyId === propertyId && binding.target === target);
    const suited = elements.filter((element) => element.kind === kind);
    const element = suited.find(({ id }) => own.some(({ nodeId }) => nodeId === id)) ?? suited[0];
    if (!element) return [];
    const defaultValue = readTarget(element, target) || emptyValue;
    const maxLength = Math.max(USUAL_LENGTH, defaultValue.length);
    const property = { id: propertyId, label, type, defaultValue, maxLength };
    return { property, binding: { nodeId: element.id, target, propertyId } };
  });
  const slots = elements.flatMap((element) => (element.kind === "slot" ? toSlot(element) : []));
  return {
    properties: exposed.map(({ property }) => property),
    bindings: exposed.map(({ binding }) => binding),
    // Places with the same id show the same contents.
    slots: slots.filter(({ id }, place) => slots.findIndex((slot) => slot.id === id) === place),
  };
}

const isElement = (node: PremiumLayoutNode): node is PremiumElementNode => node.nodeType === "element";

function readTarget({ props }: PremiumElementNode, target: string): string {
  const value = Object.entries(props).find(([name]) => target === `props.${name}`)?.[1];
  return typeof value === "string" ? value : "";
}

function toSlot({ id, label, props }: Extract<PremiumElementNode, { kind: "slot" }>): Definition["slots"][number] {
  return {
    id: props.slotId || id,
    label: props.emptyLabel || label || "Contenido",
    accepts: ["text", "image", "button", "link"],
    minItems: 0,
    maxItems: MOST_SLOT_ITEMS,
    defaultNodes: [],
  };
}

/** Lists the places of a component that a layout lacks. What uses have put there would be lost. */
export function listMissingSlots({ slots }: Definition, layout: unknown): Definition["slots"] {
  const there = new Set(derivePremiumComponentContract(layout).slots.map(({ id }) => id));
  return slots.filter(({ id }) => !there.has(id));
}
