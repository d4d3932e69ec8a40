/*
 * Lets the owner search, create, edit, insert and remove global components, and shows the use
 * selected on the page beside them. The registry comes in through props and is normalised; changes
 * go out through callbacks and appear once the parent passes the new registry back. The panel
 * itself keeps the search text, the chosen component and the last announcement. From these and the
 * props, each render works out which component is edited and which layout creating and updating
 * start from.
 */
import { memo, useId, useMemo, useRef, useState } from "react";
import { createSearchMatcher } from "../../../core/rules/search";
import {
  createPremiumComponentInstance,
  getPremiumComponentInstanceStatus,
  type PremiumComponentInstance,
  type PremiumDetachedInstance,
} from "../../../store-design/componentInstances";
import {
  normalizePremiumComponentRegistry,
  type PremiumComponentDefinition,
  type PremiumComponentRegistry,
} from "../../../store-design/components";
import type { PremiumLayoutTree } from "../../../store-design/layoutTree";
import { PanelCard, PanelHead } from "../controls/panelParts";
import { Note } from "../inspector/InspectorParts";
import { ComponentCards } from "./ComponentCards";
import { listMissingSlots } from "./componentContract";
import { resolvePremiumInstanceLayout } from "./componentIds";
import {
  type ComponentChange,
  createComponent,
  type PremiumRegistryChange,
  removeComponent,
  type StoredInstance,
} from "./componentLibrary";
import { DefinitionEditor } from "./DefinitionEditor";
import { NameAndAdd } from "./NameAndAdd";
import { type InstanceChange, SelectedInstance } from "./SelectedInstance";

interface PremiumGlobalComponentsPanelProps {
  registry?: PremiumComponentRegistry;
  /** The component that the selected section uses. */
  selectedInstance?: StoredInstance;
  /** The layout of the selected section, when it is a free one. */
  sourceLayout?: PremiumLayoutTree;
  onRegistryChange: (registry: PremiumComponentRegistry, change: PremiumRegistryChange) => void;
  onInsertInstance: (instance: PremiumComponentInstance, definition: PremiumComponentDefinition) => void;
  onInstanceChange: (instance: PremiumComponentInstance, change: InstanceChange) => void;
  /**
   * The definition is null when the component of the detached use is no longer in the registry.
   */
  onDetach: (
    detached: PremiumDetachedInstance,
    change: { sourceInstance: PremiumComponentInstance; definition: PremiumComponentDefinition | null },
  ) => void;
}

/**
 * Shows the owner's components, which are designed once and used on many pages, and the one that the selected section
 * follows.
 */
export const PremiumGlobalComponentsPanel = memo(function PremiumGlobalComponentsPanel(
  props: PremiumGlobalComponentsPanelProps,
) {
  const { selectedInstance, onRegistryChange } = props;
  // Kept between renders so that the source below isn't worked out again while the registry prop
  // is the same object.
  const registry = useMemo(() => normalizePremiumComponentRegistry(props.registry), [props.registry]);
  const [query, setQuery] = useState("");
  // Empty while the owner hasn't picked a component, which lets the edited one follow the
  // selection and the search.
  const [chosenId, setChosenId] = useState("");
  const [announcement, setAnnouncement] = useState("");
  const createInstance = useInstanceMaker();

  const isLinked = selectedInstance !== undefined && !selectedInstance.detached;
  // A detached use names its component in sourceComponentId, a linked one in componentId. Either
  // way the component is found, so a detached section still shows where it came from.
  const followedId = selectedInstance?.detached ? selectedInstance.sourceComponentId : selectedInstance?.componentId;
  const followed = registry.components.find(({ id }) => id === followedId);
  const matches = createSearchMatcher(query);
  const shown = registry.components.filter(({ name, description, id }) => matches([name, description, id]));
  // A chosen component is looked up in the whole registry, so it stays open when the search hides
  // its card. Without a choice, the selected section's component comes first, then the first
  // search match. With nothing chosen or selected, typing in the search can therefore switch the
  // editor, which is keyed by id and starts afresh for another component.
  const edited = chosenId ? registry.components.find(({ id }) => id === chosenId) : (followed ?? shown[0]);
  // A layout without sections counts as none, and the layout of the selected use is taken instead.
  // If that gives null, creating is disabled and no missing slots are listed.
  const source = useMemo(
    () =>
      props.sourceLayout?.sections.length
        ? props.sourceLayout
        : resolvePremiumInstanceLayout(registry, selectedInstance),
    [props.sourceLayout, registry, selectedInstance],
  );

  /**
   * Passes a change on and announces its success. A refusal is returned instead, so that it is shown where the change
   * was asked for.
   */
  const report = (
    type: PremiumRegistryChange["type"],
    change: ComponentChange,
    success: string,
    variantId?: string,
  ) => {
    const { definition, refusal } = change;
    // The handler is called before the refusal is looked at, so it also runs for a refused change,
    // with the registry that the change carries. The variantId key is left out altogether when
    // there is none.
    onRegistryChange(change.registry, { type, definition, ...(variantId && { variantId }) });
    // Emptied on a refusal, so that an earlier success doesn't remain in the live region.
    setAnnouncement(refusal ? "" : success);
    return refusal;
  };
  const insert = (definition: PremiumComponentDefinition) => {
    props.onInsertInstance(createInstance(definition), definition);
    setAnnouncement(`${definition.name} está listo para insertar.`);
  };
  const remove = (definition: PremiumComponentDefinition) => {
    onRegistryChange(removeComponent(registry, definition), { type: "remove", definition: null });
    // Without this the removed id would stay chosen, match nothing and leave the panel without an
    // editor. Cleared, it falls back to the selected section's component or the first match.
    setChosenId("");
    setAnnouncement(`${definition.name} ya no está en tu biblioteca. Las secciones que lo usan se quedan como están.`);
  };

  return (
    <div data-premium-builder-components-panel="true" className="flex flex-col gap-3">
      <PanelHead
        eyebrow="Componentes globales"
        title="Diseña una vez, reutiliza siempre"
        text="Inserta instancias vinculadas, actualízalas en conjunto o desacóplalas cuando necesites una excepción local."
      />
      <div className="grid items-start gap-3 @xl:grid-cols-2 @4xl:grid-cols-3">
        <div className="flex min-w-0 flex-col gap-3">
          <CreationBox
            canCreate={source !== null}
            onCreate={(typedName) => {
              // The box is disabled without a source, so this mainly tells the type checker that
              // source is present below.
              if (!source) return "";
              const change = createComponent(registry, typedName, source);
              const { definition, refusal } = change;
              // Opens the new component in the editor, even if the current search would hide it.
              // After a refusal the earlier choice stays.
              if (definition && !refusal) setChosenId(definition.id);
              return report("create", change, `${definition?.name} se agregó a componentes globales.`);
            }}
          />
          <ComponentCards
            query={query}
            shown={shown}
            isEmpty={registry.components.length === 0}
            editedId={edited?.id}
            usedId={followed?.id}
            onSearch={setQuery}
            onChoose={setChosenId}
            onInsert={insert}
          />
        </div>
        {edited && (
          <DefinitionEditor
            key={edited.id}
            registry={registry}
            source={source}
            isLinked={isLinked}
            report={report}
            definition={edited}
            missingSlots={source ? listMissingSlots(edited, source) : []}
            onRemove={() => remove(edited)}
          />
        )}
        <SelectedInstance
          registry={registry}
          source={source}
          instance={selectedInstance}
          definition={followed}
          status={selectedInstance ? getPremiumComponentInstanceStatus(registry, selectedInstance) : "missing"}
          onChange={props.onInstanceChange}
          onDetach={props.onDetach}
          onAnnounce={setAnnouncement}
        />
      </div>
      <p aria-live="polite" className="sr-only">
        {announcement}
      </p>
    </div>
  );
});

/** Returns a function that makes uses of a component, each with an id of its own. */
function useInstanceMaker() {
  // Removes characters other than letters, digits, underscores and hyphens from React's id, so
  // :r1: becomes r1. Inserting tarjeta twice then gives instance-tarjeta-r1-1 and
  // instance-tarjeta-r1-2.
  const panelId = useId().replace(/[^\w-]/g, "");
  // A ref, because counting must not cause a render and the number has to survive one. All
  // components share the count.
  const count = useRef(0);
  return (definition: PremiumComponentDefinition) => {
    count.current++;
    return createPremiumComponentInstance(definition, {
      instanceId: `instance-${definition.id}-${panelId}-${count.current}`,
    });
  };
}

interface CreationBoxProps {
  canCreate: boolean;
  /** Returns why the component wasn't created, or an empty text. */
  onCreate: (typedName: string) => string;
}

function CreationBox({ canCreate, onCreate }: CreationBoxProps) {
  const [refusal, setRefusal] = useState("");
  // Turns the reason into the yes or no that the name field expects: an empty reason gives true
  // and clears the field, any other gives false and keeps the typed name for another try. The
  // reason is stored in both cases, so a success also removes an old warning. The name arrives
  // untrimmed and may be empty, since needsName isn't set.
  const create = (name: string) => {
    const reason = onCreate(name);
    setRefusal(reason);
    return reason === "";
  };
  return (
    <PanelCard
      title="Crear desde el layout seleccionado"
      text="Guarda su estructura actual como una definición global segura."
      data-premium-builder-component-create="true"
    >
      <NameAndAdd
        label="Nombre del nuevo componente"
        placeholder="Ej. Banner promocional"
        action="Crear"
        disabled={!canCreate}
        onAdd={create}
      />
      {refusal && <Note isWarning>{refusal}</Note>}
      {!canCreate && <Note>Selecciona una instancia o layout antes de crear.</Note>}
    </PanelCard>
  );
}
