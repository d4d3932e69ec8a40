/*
 * Shows the selected use of a component and lets the owner change its variant and properties,
 * synchronise it or detach it. A use can be linked, detached or absent, and a linked one may have
 * lost its component; the card picks its title, notes and buttons from these cases. Nothing is
 * stored here: each action builds a new instance and hands it to a callback, and the fields change
 * once the parent passes that instance back. The status is worked out by the parent too.
 */
import { RefreshCw, Unlink } from "lucide-react";
import {
  type getPremiumComponentInstanceStatus,
  normalizePremiumComponentInstanceAgainstRegistry,
  type PremiumComponentInstance,
  type PremiumDetachedInstance,
  resolvePremiumComponentInstance,
  updatePremiumComponentInstance,
} from "../../../store-design/componentInstances";
import type { PremiumComponentValue } from "../../../store-design/componentProperties";
import type { PremiumComponentDefinition, PremiumComponentRegistry } from "../../../store-design/components";
import type { PremiumLayoutTree } from "../../../store-design/layoutTree";
import { QuorviStatusBadge } from "../../../ui/controls/QuorviStatusBadge";
import { PanelButton } from "../controls/PanelButton";
import { PanelCard, PanelHead } from "../controls/panelParts";
import { Note, SelectField } from "../inspector/InspectorParts";
import { premiumComponentStatusLabel, premiumComponentStatusTone } from "./componentIds";
import { detachInstance, type StoredInstance, setOrRemove } from "./componentLibrary";
import { PremiumComponentPropertyField } from "./PremiumComponentPropertyField";

/**
 * Says what the owner did, so that the receiver can tell a reset from a new value without
 * comparing instances. The definition is the one the change was made against.
 */
export interface InstanceChange {
  type: "variant" | "property" | "property-reset" | "sync";
  definition: PremiumComponentDefinition;
}

interface SelectedInstanceProps {
  registry: PremiumComponentRegistry;
  instance?: StoredInstance;
  /** The component that the selected section follows or was made from. */
  definition?: PremiumComponentDefinition;
  status: ReturnType<typeof getPremiumComponentInstanceStatus>;
  /** The layout that the selected section shows. */
  source: PremiumLayoutTree | null;
  onChange: (instance: PremiumComponentInstance, change: InstanceChange) => void;
  onDetach: (
    detached: PremiumDetachedInstance,
    change: { sourceInstance: PremiumComponentInstance; definition: PremiumComponentDefinition | null },
  ) => void;
  onAnnounce: (text: string) => void;
}

/** Shows the use of a component that is selected on the page. */
export function SelectedInstance(props: SelectedInstanceProps) {
  const { registry, instance, definition, status, source, onDetach, onAnnounce } = props;
  // Compared with false itself, which rules out a missing use as well as a detached one and
  // narrows the type to a linked instance for the code below.
  const linked = instance?.detached === false ? instance : undefined;
  // The title when there is neither a definition nor a link. A detached use whose component still
  // exists shows that component's name instead.
  const free = instance ? "Componente desacoplado" : "Ninguna instancia vinculada";
  const detach = () => {
    // Detaching needs the layout that the section shows, because the use has to stand on its own
    // afterwards. The definition isn't needed, which is why a use can still be detached when its
    // component is gone; the callback then gets null for it.
    if (!linked || !source) return;
    onDetach(detachInstance(registry, linked, source), { sourceInstance: linked, definition: definition ?? null });
    onAnnounce(`${definition?.name ?? "La instancia"} ahora se puede editar de forma independiente.`);
  };
  return (
    <PanelCard data-premium-builder-component-instance="true">
      <div className="flex flex-wrap items-start justify-between gap-2">
        <PanelHead
          eyebrow="Instancia seleccionada"
          title={definition?.name ?? (linked ? "Componente eliminado" : free)}
        />
        {instance && (
          <QuorviStatusBadge tone={premiumComponentStatusTone(status)} label={premiumComponentStatusLabel(status)} />
        )}
      </div>
      {linked && definition && <LinkedInstance {...props} instance={linked} definition={definition} />}
      {linked && !definition && (
        <Note>
          Su componente ya no está en tu biblioteca. La sección se queda como está; desacóplala para volver a editarla.
        </Note>
      )}
      {!linked && (
        <Note>
          Selecciona una instancia vinculada para cambiar su variante, personalizar propiedades o controlar su
          sincronización.
        </Note>
      )}
      {linked && (
        <PanelButton icon={Unlink} onClick={detach}>
          Desacoplar
        </PanelButton>
      )}
    </PanelCard>
  );
}

/**
 * Makes the use and its definition required. The caller checks both before rendering, so the code
 * below needs no cases for a detached use or a removed component.
 */
interface LinkedInstanceProps extends SelectedInstanceProps {
  instance: PremiumComponentInstance;
  definition: PremiumComponentDefinition;
}

function LinkedInstance({ registry, instance, definition, status, onChange, onAnnounce }: LinkedInstanceProps) {
  const { properties, variants, defaultVariantId } = definition;
  const resolved = resolvePremiumComponentInstance(registry, instance);
  // If the use can't be resolved there are no values, and each field below falls back to the
  // default of its property.
  const values = resolved.status === "resolved" ? resolved.props : {};
  // The shared path for variant and property changes: the patch is applied to the current instance
  // and the result goes to the parent together with the kind of change. Synchronising doesn't go
  // through here, as it starts from the registry instead of a patch.
  const change = (type: InstanceChange["type"], patch: Parameters<typeof updatePremiumComponentInstance>[2]) =>
    onChange(updatePremiumComponentInstance(definition, instance, patch), { type, definition });
  // Builds the new props from the use's own ones, not from the resolved values, so that inherited
  // values aren't stored as overrides. A reset passes no value. A property counts as overridden as
  // long as its key is present in instance.props, so a reset has to take the key away, not set it
  // to undefined.
  const setProperty = (type: InstanceChange["type"], id: string, value?: PremiumComponentValue) =>
    change(type, { props: setOrRemove(instance.props, id, value) });
  // Brings the use in line with the registry's current definition. Its button is only enabled
  // while the status is outdated, so a use that is up to date can't be synchronised again.
  const synchronise = () => {
    const followed = normalizePremiumComponentInstanceAgainstRegistry(registry, instance);
    // Without a linked result nothing is passed on or announced, as onChange only takes linked
    // instances.
    if (!followed || followed.detached) return;
    onChange(followed, { type: "sync", definition });
    onAnnounce(`${definition.name} se sincronizó con su versión global.`);
  };
  // If the use names a variant that no longer exists, the list shows the default one: with
  // variants a and b, default a and a stored c, it shows a. That is display only, and c stays
  // stored until the owner picks another. The property fields are keyed by instance and property,
  // so selecting another use drops half-typed text and old warnings instead of carrying them over.
  return (
    <>
      {variants.length > 0 && (
        <SelectField
          label="Variante"
          value={variants.some(({ id }) => id === instance.variantId) ? instance.variantId : defaultVariantId}
          options={variants.map(({ id, label }) => ({ value: id, label }))}
          onChange={(variantId) => change("variant", { variantId })}
        />
      )}
      <fieldset className="flex min-w-0 flex-col gap-2">
        <legend className="mb-1.5 font-medium text-caption text-muted uppercase tracking-wide">
          Propiedades de esta instancia
        </legend>
        {properties.map((property) => (
          <PremiumComponentPropertyField
            key={`${instance.instanceId} ${property.id}`}
            definition={property}
            idScope={`instance-${instance.instanceId || "selected"}`}
            value={values[property.id] ?? property.defaultValue}
            overridden={Object.hasOwn(instance.props, property.id)}
            onChange={(value) => setProperty("property", property.id, value)}
            onReset={() => setProperty("property-reset", property.id)}
          />
        ))}
      </fieldset>
      {status === "outdated" && (
        <Note>
          Puedes preparar overrides locales sin marcar esta instancia como sincronizada. Usa “Sincronizar” para aceptar
          explícitamente la revisión global.
        </Note>
      )}
      <PanelButton icon={RefreshCw} disabled={status !== "outdated"} onClick={synchronise}>
        Sincronizar
      </PanelButton>
    </>
  );
}
