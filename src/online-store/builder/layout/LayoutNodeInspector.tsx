/*
 * Draws the form for one layout node: its name, the fields that belong to its node type, and its
 * visual style. It keeps no copy of the node. Each control reports a patch through `onChange`, and
 * the new value is seen once the caller passes the changed node back. Because a patch replaces
 * whole fields, the nested `settings`, `responsive`, `props` and `style` objects are copied before
 * one entry in them changes. The chosen screen is also held by the caller and affects only the
 * part for containers.
 */
import type { PremiumBreakpoint } from "../../../store-design/designSystem/recipes";
import {
  getPremiumContainerSettings,
  type PremiumContainerNode,
  type PremiumElementNode,
  type PremiumLayoutNode,
  premiumLayoutLimits,
} from "../../../store-design/layoutTree";
import { QuorviStatusBadge } from "../../../ui/controls/QuorviStatusBadge";
import { PremiumColorField, PremiumField, PremiumTextInput } from "../controls/fields";
import { PanelButton } from "../controls/PanelButton";
import { PremiumSegmentedControl } from "../controls/PremiumSegmentedControl";
import { CheckRow, ChoiceField, choicesOf, Note, SelectField } from "../inspector/InspectorParts";
import type { SectionEditing } from "../inspector/sections/sectionEditing";
import type { LayoutNodeUpdate } from "./layoutChange";
import { getLayoutNodeName, getPremiumLayoutNodeBadge } from "./layoutNodes";
import { NodeFields } from "./NodeFields";
import { containerFields, elementFields, SEMANTIC_LABELS, styleFields } from "./nodeForms";

/**
 * What one control reports. `field` names the kind of change and need not be a key of `patch`: the
 * desktop settings of a container are patched as `settings` but reported as "container".
 * `breakpoint` is sent only with the container changes that depend on the screen.
 */
export interface LayoutNodePatch extends Pick<LayoutNodeUpdate, "field" | "breakpoint"> {
  /** The changed fields of the node. Each replaces the former value as a whole. */
  patch: object;
}

interface InspectorProps<Node> {
  node: Node;
  onChange: (patch: LayoutNodePatch) => void;
}

/**
 * The screen whose container settings are being edited. The caller owns it, so a click on another
 * screen shows nothing new until `breakpoint` comes back changed.
 */
interface ScreenChoice {
  breakpoint: PremiumBreakpoint;
  onBreakpoint: (breakpoint: PremiumBreakpoint) => void;
}

interface LayoutNodeInspectorProps extends InspectorProps<PremiumLayoutNode>, ScreenChoice {
  disabled: boolean;
  catalog?: SectionEditing["catalog"];
}

/**
 * The key on the fieldset builds the form anew for another node, so state inside its controls,
 * such as the warning about a refused link, doesn't carry over. The checks of `nodeType` also
 * narrow the node, so that each group of fields gets the type it expects.
 */
export function LayoutNodeInspector({ node, disabled, catalog, onChange, ...screen }: LayoutNodeInspectorProps) {
  return (
    <fieldset
      key={node.id}
      disabled={disabled}
      data-premium-layout-node-inspector={node.id}
      data-premium-builder-inspector-focus="content"
      className="flex min-w-0 flex-col gap-3 border-line border-t pt-3"
    >
      <header data-premium-builder-inspector-focus="media" className="flex items-start justify-between gap-2">
        <div className="min-w-0">
          <p className="font-medium text-caption text-muted uppercase tracking-wide">Propiedades del nodo</p>
          <h3 className="break-words font-semibold text-small">{getLayoutNodeName(node)}</h3>
        </div>
        <QuorviStatusBadge label={getPremiumLayoutNodeBadge(node)} className="shrink-0" />
      </header>
      <PremiumField label="Nombre en capas">
        <PremiumTextInput
          value={node.label}
          maxLength={premiumLayoutLimits.maxLabelLength}
          onChange={({ target }) => onChange({ patch: { label: target.value }, field: "label" })}
        />
      </PremiumField>
      {node.nodeType === "section" && (
        <SelectField
          label="Etiqueta semantica"
          value={node.semantic}
          options={choicesOf(SEMANTIC_LABELS)}
          onChange={(semantic) => onChange({ patch: { semantic }, field: "semantic" })}
        />
      )}
      {node.nodeType === "container" && <ContainerFields {...screen} node={node} onChange={onChange} />}
      {node.nodeType === "element" && <ElementFields node={node} catalog={catalog} onChange={onChange} />}
      <StyleFields node={node} onChange={onChange} />
    </fieldset>
  );
}

const MODES = [
  { value: "flex", label: "Flex" },
  { value: "grid", label: "Grid" },
] as const;

/**
 * The value doubles as the visible label, and the order here is the order of the buttons.
 */
const BREAKPOINTS = (["desktop", "tablet", "mobile"] as const).map((value) => ({ value, label: value }));

/**
 * Edits a container. The settings for computers apply to every screen, except where a tablet or a phone has its own.
 */
function ContainerFields({
  node,
  breakpoint,
  onBreakpoint,
  onChange,
}: InspectorProps<PremiumContainerNode> & ScreenChoice) {
  const { mode, settings, responsive } = node;
  // `hasOwn` below reads `own.settings` for desktop too, so `responsive` needs an entry for every
  // breakpoint.
  const own = responsive[breakpoint];
  const isDesktop = breakpoint === "desktop";
  // Merges changes into the entry of the current screen and keeps the rest. Hiding a container on
  // mobile leaves its mobile settings and the whole tablet entry as they were.
  const changeOwn = (changes: object) => {
    const patch = { responsive: { ...responsive, [breakpoint]: { ...own, ...changes } } };
    onChange({ patch, field: "responsive", breakpoint });
  };
  // Desktop writes to the shared settings, another screen to its own entry. With `{ columns: 4,
  // gap: 30 }` on desktop, typing 1 column on mobile stores only `{ columns: 1 }` for mobile, so
  // later desktop changes to the gap still reach it.
  const changeSetting = (name: string, value: unknown) => {
    if (isDesktop) onChange({ patch: { settings: { ...settings, [name]: value } }, field: "container", breakpoint });
    else changeOwn({ settings: { ...own.settings, [name]: value } });
  };
  // Only settings count here, not `hidden`. The button that returns to desktop therefore empties
  // the settings and leaves the container hidden if it was.
  const hasOwn = Object.keys(own.settings).length > 0;
  // Choosing the mode that is already set is ignored, since the patch would empty the settings for
  // nothing. `NodeFields` has the breakpoint as its key, so its controls start afresh on another
  // screen.
  return (
    <div data-premium-layout-container-inspector="true" className="flex min-w-0 flex-col gap-3">
      {/* Disabled for other screens, since changing the mode removes the settings for computers. */}
      <fieldset disabled={!isDesktop} className="min-w-0 disabled:opacity-60">
        <ChoiceField
          label="Contenedor"
          value={mode}
          options={MODES}
          onChange={(next) => next !== mode && onChange({ patch: { mode: next, settings: {} }, field: "mode" })}
        />
      </fieldset>
      <PremiumSegmentedControl
        ariaLabel="Breakpoint del contenedor"
        value={breakpoint}
        options={BREAKPOINTS}
        onChange={onBreakpoint}
      />
      {!isDesktop && (
        <CheckRow
          label={`Ocultar en ${breakpoint}`}
          checked={own.hidden}
          onChange={(hidden) => changeOwn({ hidden })}
        />
      )}
      <NodeFields
        key={breakpoint}
        fields={containerFields[mode]}
        values={getPremiumContainerSettings(node, breakpoint)}
        onChange={changeSetting}
      />
      {!isDesktop && (
        <Note>
          {hasOwn
            ? "Lo que cambiaste aquí vale solo en esta pantalla."
            : "Igual que en desktop, hasta que cambies algo."}{" "}
          Flex o Grid se elige en desktop.
        </Note>
      )}
      {!isDesktop && hasOwn && (
        <PanelButton onClick={() => changeOwn({ settings: {} })}>Volver a lo de desktop</PanelButton>
      )}
    </div>
  );
}

/**
 * The kind of the element picks the list of fields. A changed prop is reported with a copy of all
 * the others, because the patch replaces `props` as a whole.
 */
function ElementFields({
  node,
  catalog,
  onChange,
}: InspectorProps<PremiumElementNode> & Pick<LayoutNodeInspectorProps, "catalog">) {
  // A slot gets `data-premium-layout-slot-inspector`, a product collection
  // `data-premium-layout-product-inspector`, and other kinds get no mark.
  const marks =
    node.kind === "productCollection" || node.kind === "slot"
      ? { [`data-premium-layout-${node.kind === "slot" ? "slot" : "product"}-inspector`]: "true" }
      : {};
  return (
    <div {...marks}>
      <NodeFields
        fields={elementFields[node.kind]}
        values={node.props}
        catalog={catalog}
        onChange={(name, value) => onChange({ patch: { props: { ...node.props, [name]: value } }, field: "props" })}
      />
    </div>
  );
}

/**
 * The two fallback colours are only shown: a node without a colour keeps none until the owner
 * picks one. Padding is edited as a single number, read from the top side and written to all four.
 */
function StyleFields({ node: { style }, onChange }: InspectorProps<PremiumLayoutNode>) {
  const change = (changes: object) => onChange({ patch: { style: { ...style, ...changes } }, field: "style" });
  return (
    <details className="rounded-control border border-line px-2.5">
      <summary className="cursor-pointer py-2 font-medium text-small">Estilo visual</summary>
      <div className="flex flex-col gap-3 pb-3">
        <Note>Vale en todas las pantallas.</Note>
        <PremiumColorField
          label="Fondo"
          value={style.backgroundColor || "#ffffff"}
          onChange={({ target }) => change({ backgroundColor: target.value })}
        />
        <PremiumColorField
          label="Texto"
          value={style.color || "#111827"}
          onChange={({ target }) => change({ color: target.value })}
        />
        <NodeFields
          fields={styleFields}
          values={{ ...style, padding: style.padding.top }}
          onChange={(name, value) => change({ [name]: name === "padding" ? onAllSides(value) : value })}
        />
      </div>
    </details>
  );
}

/**
 * Turns 12 into 12 on each side. If the sides differed before, the field showed only the top one,
 * and the first edit makes them equal.
 */
const onAllSides = (value: unknown) => ({ top: value, right: value, bottom: value, left: value });
