/*
 * Shows how a section relates to the saved section it came from, and offers the actions that fit.
 * Two facts decide everything: whether the copy was detached, and whether the saved section still
 * exists. Texts, badge and disabled buttons are derived from them on each render, and the clicks
 * only pass ids on to the caller's handlers.
 */
import { RefreshCw, Unlink, Upload } from "lucide-react";
import type { PremiumComponentRef } from "../../../store-design/builderSection";
import { QuorviStatusBadge } from "../../../ui/controls/QuorviStatusBadge";
import { PanelButton } from "../controls/PanelButton";
import { PanelCard } from "../controls/panelParts";
import type { InspectorActions } from "./inspectorProps";

interface SavedSectionCardProps
  extends Pick<InspectorActions, "onSyncComponent" | "onDetachComponent" | "onUpdateComponentDefinition"> {
  /**
   * This is the placed section, while definitionId in componentRef is the saved one. Updating the
   * definition needs both, with the definition first; the other two actions take only this id.
   */
  sectionId: string;
  componentRef: PremiumComponentRef;
  /** True while the saved section still exists. */
  isSaved: boolean;
}

/** Shown for a section that was made from one of the owner's saved sections. */
export function SavedSectionCard({ sectionId, componentRef, isSaved, ...actions }: SavedSectionCardProps) {
  const { definitionId, detached, revision } = componentRef;
  // Syncing and updating need both ends of the link. If the saved section is gone but the copy is
  // still attached, only detaching stays enabled; once detached, all three buttons are disabled,
  // whether or not the saved section exists.
  const canFollow = isSaved && !detached;
  return (
    <PanelCard
      title="Componente global"
      text={detached ? "Copia desacoplada" : `Sincronizado · revision ${revision}`}
      aside={detached ? <QuorviStatusBadge label="Local" /> : <QuorviStatusBadge tone="success" label="Vinculado" />}
      data-premium-builder-synced-component={definitionId}
    >
      <p className="text-small">
        {detached && "Los cambios solo afectan esta copia."}
        {canFollow && "Una actualizacion puede aplicarse a todas sus instancias."}
        {!detached && !isSaved && "El componente ya no existe. Esta sección conserva lo que tiene."}
      </p>
      <div className="grid grid-cols-2 gap-1.5">
        <PanelButton icon={RefreshCw} disabled={!canFollow} onClick={() => actions.onSyncComponent?.(sectionId)}>
          Sincronizar
        </PanelButton>
        <PanelButton icon={Unlink} disabled={detached} onClick={() => actions.onDetachComponent?.(sectionId)}>
          Desacoplar
        </PanelButton>
        <PanelButton
          icon={Upload}
          disabled={!canFollow}
          onClick={() => actions.onUpdateComponentDefinition?.(definitionId, sectionId)}
          className="col-span-2"
        >
          Actualizar todos
        </PanelButton>
      </div>
    </PanelCard>
  );
}
