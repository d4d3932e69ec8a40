/*
 * Edits a component's definition, which its instances share: the structure, the variants with
 * their values, and the default variant. Nothing is changed in place. An action has a helper from
 * componentLibrary build a change out of the registry and the definition, then hands it to report,
 * whose answer is either a refusal to show or an empty text. The new state comes back through the
 * props, so the component itself keeps only the open question, the chosen variant and the last
 * refusal.
 */
import { RefreshCw, Trash2 } from "lucide-react";
import { type ReactNode, useState } from "react";
import type { PremiumComponentValue } from "../../../store-design/componentProperties";
import type { PremiumComponentDefinition, PremiumComponentRegistry } from "../../../store-design/components";
import type { PremiumLayoutTree } from "../../../store-design/layoutTree";
import { PanelButton } from "../controls/PanelButton";
import { PanelCard, PanelHead } from "../controls/panelParts";
import { SmallIconButton } from "../controls/SmallIconButton";
import { Note } from "../inspector/InspectorParts";
import {
  addVariant,
  type ComponentChange,
  type PremiumRegistryChange,
  replaceStructure,
  setDefaultVariant,
  setVariantValue,
} from "./componentLibrary";
import { NameAndAdd } from "./NameAndAdd";
import { PremiumComponentPropertyField } from "./PremiumComponentPropertyField";

interface DefinitionEditorProps {
  /**
   * The helpers build their changes from this registry, so it has to be the current one.
   */
  registry: PremiumComponentRegistry;
  definition: PremiumComponentDefinition;
  /** The layout that the component's structure can be replaced with. */
  source: PremiumLayoutTree | null;
  /** True when the selected section follows a component. */
  isLinked: boolean;
  /**
   * The component's slots that the source layout lacks. A single one is enough to block the update
   * of the structure.
   */
  missingSlots: PremiumComponentDefinition["slots"];
  /** Returns why the change was refused, or an empty text. */
  report: (type: PremiumRegistryChange["type"], change: ComponentChange, success: string, variantId?: string) => string;
  /**
   * Called at the first press. Whether the owner is asked before the removal is up to the parent.
   */
  onRemove: () => void;
}

/** Edits what all uses of a component have in common. */
export function DefinitionEditor(props: DefinitionEditorProps) {
  const { registry, definition, source, isLinked, missingSlots, report, onRemove } = props;
  const { name, revision, properties, slots, variants, defaultVariantId } = definition;
  // Says only that an update was requested. The question also needs canUpdate, so it disappears
  // while the source doesn't fit and returns if it fits again.
  const [isAsking, setIsAsking] = useState(false);
  const [variantId, setVariantId] = useState("");
  // Holds the latest answer of report, so the empty text of an accepted change also clears an
  // older warning.
  const [refusal, setRefusal] = useState("");
  const findVariant = (wantedId: string) => variants.find(({ id }) => id === wantedId);
  // An id that is empty or belongs to no variant falls back to the default one. With variants "a"
  // and "b", "b" as the default and nothing chosen yet, "b" is shown. If the default can't be
  // found either, variant is undefined and the part with the values is left out.
  const variant = findVariant(variantId) ?? findVariant(defaultVariantId);
  // The button, the question and update all go by this one value. A source layout that lacks one
  // slot makes it false, as does a linked selection.
  const canUpdate = source !== null && !isLinked && missingSlots.length === 0;

  const update = () => {
    setIsAsking(false);
    // Since canUpdate is a constant that includes the test of source, this line also lets
    // TypeScript treat source as not null below.
    if (!canUpdate) return;
    const change = replaceStructure(registry, definition, source);
    // The revision comes from the changed definition, because the one in the props is still the
    // old one here. The text is written before the outcome is known: report gets it along with the
    // change.
    const success = `${name} se actualizó a la versión ${change.definition?.revision}.`;
    setRefusal(report("update-layout", change, success));
  };
  // The returned value tells NameAndAdd whether the variant was accepted. A refusal leaves the
  // chosen variant as it was.
  const add = (typedName: string) => {
    const change = addVariant(registry, definition, typedName);
    const success = `La variante ${typedName.trim()} se agregó a ${name}.`;
    const reason = report("add-variant", change, success, change.variantId);
    setRefusal(reason);
    // Until the props bring a definition with the new variant, findVariant doesn't know this id
    // and the default one stays in view.
    if (!reason) setVariantId(change.variantId);
    return reason === "";
  };
  // A call without a value is a reset, as onReset makes it. The test is for undefined alone, so an
  // empty text still counts as an update.
  const setValue = (propertyId: string, value?: PremiumComponentValue) => {
    if (!variant) return;
    const type = value === undefined ? "reset-variant-property" : "update-variant-property";
    const change = setVariantValue(registry, definition, variant.id, propertyId, value);
    setRefusal(report(type, change, `La variante ${variant.label} se actualizó globalmente.`, variant.id));
  };
  const makeDefault = () => {
    if (!variant) return;
    const change = setDefaultVariant(registry, definition, variant.id);
    const success = `${variant.label} ahora es la variante predeterminada.`;
    setRefusal(report("set-default-variant", change, success, variant.id));
  };

  // In the fields below, a variant's own value goes before the property's default, but overridden
  // asks whether the variant has an entry at all. With the default "Comprar" and an own value
  // "Comprar", the field looks the same and still counts as overridden. The key includes the
  // variant's id, so choosing another variant mounts new fields and no state of the old ones is
  // carried over.
  return (
    <PanelCard data-premium-builder-component-definition-editor="true">
      <div className="flex items-start justify-between gap-2">
        <PanelHead
          eyebrow="Definición global"
          title={name}
          text={`Versión ${revision} · cada cambio queda disponible para sincronizar.`}
        />
        <SmallIconButton icon={Trash2} name={`Eliminar ${name}`} onClick={onRemove} />
      </div>
      <PanelButton icon={RefreshCw} disabled={!canUpdate} onClick={() => setIsAsking(true)}>
        Actualizar estructura
      </PanelButton>
      {isLinked && (
        <Note isWarning>
          Una instancia vinculada no puede reemplazar su propia definición. Desacóplala o selecciona un layout libre
          para preparar una actualización global segura.
        </Note>
      )}
      {!isLinked && missingSlots.length > 0 && (
        <Note isWarning>
          El layout fuente no contiene los slots {missingSlots.map(({ label }) => label).join(", ")}. Agrégalos antes de
          actualizar para no perder contenido reemplazable.
        </Note>
      )}
      {refusal && <Note isWarning>{refusal}</Note>}
      {isAsking && canUpdate && (
        <div role="alert" className="flex flex-col gap-2 rounded-control bg-surface-2 p-3 text-small">
          <p className="font-medium">¿Reemplazar la estructura global de {name}?</p>
          <p className="text-muted">
            Se usará el layout libre seleccionado y las instancias existentes quedarán pendientes de sincronización.
          </p>
          <div className="flex flex-wrap gap-1.5">
            <PanelButton aria-pressed onClick={update}>
              Confirmar actualización
            </PanelButton>
            <PanelButton onClick={() => setIsAsking(false)}>Cancelar</PanelButton>
          </div>
        </div>
      )}
      <Chips
        title="Propiedades expuestas"
        chips={properties.map(({ id, label, type }) => [id, `${label} · ${type}`])}
        hint="Agrega texto, imagen o botón al layout y actualiza la estructura."
      />
      <Chips
        title="Slots de contenido"
        chips={slots.map(({ id, label, maxItems }) => [id, `${label} · hasta ${maxItems}`])}
        hint="Inserta un elemento Slot en el layout para habilitar contenido reemplazable."
      />
      <Part title="Variantes">
        <div className="flex flex-wrap gap-1.5">
          {variants.map(({ id, label }) => (
            <PanelButton key={id} aria-pressed={id === variant?.id} onClick={() => setVariantId(id)}>
              {label}
              {id === defaultVariantId && " · predeterminada"}
            </PanelButton>
          ))}
        </div>
      </Part>
      {variant && (
        <div className="flex flex-col gap-2 rounded-control bg-surface-2 p-3">
          <div className="flex items-start justify-between gap-2">
            <div className="min-w-0">
              <p className="break-words font-medium text-small">Valores globales · {variant.label}</p>
              <p className="text-caption text-muted">Las instancias sin override usarán estos valores.</p>
            </div>
            <PanelButton disabled={variant.id === defaultVariantId} onClick={makeDefault} className="shrink-0">
              {variant.id === defaultVariantId ? "Predeterminada" : "Usar por defecto"}
            </PanelButton>
          </div>
          {properties.map((property) => (
            <PremiumComponentPropertyField
              key={`${variant.id} ${property.id}`}
              definition={property}
              idScope={`definition-${definition.id}-${variant.id}`}
              value={variant.propertyValues[property.id] ?? property.defaultValue}
              overridden={Object.hasOwn(variant.propertyValues, property.id)}
              onChange={(value) => setValue(property.id, value)}
              onReset={() => setValue(property.id)}
            />
          ))}
          {properties.length === 0 && (
            <Note>
              Actualiza la estructura desde un layout con texto, imagen o botón para exponer propiedades configurables.
            </Note>
          )}
        </div>
      )}
      <NameAndAdd
        needsName
        label="Nombre de la nueva variante"
        placeholder="Ej. Oscura, compacta..."
        action="Variante"
        onAdd={add}
      />
    </PanelCard>
  );
}

/**
 * Being a constant, this may stand below DefinitionEditor only because it is first read when that
 * renders, after the module has been loaded.
 */
const Part = ({ title, children }: { title: string; children: ReactNode }) => (
  <div className="flex flex-col gap-1.5">
    <h4 className="font-medium text-caption text-muted uppercase tracking-wide">{title}</h4>
    {children}
  </div>
);

interface ChipsProps {
  title: string;
  /**
   * The id serves as the key in the list, so it has to be unique there. A slot labelled "Pie" that
   * takes up to 3 items becomes the text "Pie · hasta 3".
   */
  chips: (readonly [id: string, text: string])[];
  /** Says how to get the first entry. */
  hint: string;
}

const Chips = ({ title, chips, hint }: ChipsProps) => (
  <Part title={title}>
    {chips.length === 0 && <Note>{hint}</Note>}
    <ul className="flex flex-wrap gap-1.5">
      {chips.map(([id, text]) => (
        <li key={id} className="rounded-full bg-surface-2 px-2 py-0.5 text-caption">
          {text}
        </li>
      ))}
    </ul>
  </Part>
);
