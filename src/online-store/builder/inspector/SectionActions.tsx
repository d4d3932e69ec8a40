/*
 * Draws two rows of buttons that report a section's id to the handlers of the caller. The lock and
 * the visibility come in as plain values, so that memo can skip the drawing while they, the id and
 * the handlers stay the same. Except for the toggle, the handlers are optional, and a click
 * without one does nothing.
 */
import { ArrowDown, ArrowUp, Copy, Eye, EyeOff, Trash2 } from "lucide-react";
import { memo } from "react";
import { PanelButton } from "../controls/PanelButton";
import type { InspectorActions } from "./inspectorProps";

interface SectionActionsProps
  extends Pick<InspectorActions, "onSectionToggle" | "onSectionMove" | "onSectionDuplicate" | "onSectionRemove"> {
  sectionId: string;
  isLocked: boolean;
  isVisible: boolean;
}

/** Moves, copies, hides or removes a section. */
export const SectionActions = memo(function SectionActions(props: SectionActionsProps) {
  const { sectionId: id, isLocked, isVisible, ...actions } = props;
  // The catalog section can't be removed even when it is unlocked, yet it can still be copied,
  // since copying looks at isLocked alone. Moving and hiding depend on neither value.
  const isKept = isLocked || id === "catalog";
  // Shared by both remove buttons, which are disabled by the same isKept and so can't disagree.
  const remove = () => actions.onSectionRemove?.(id);
  return (
    <div className="flex flex-col gap-1.5">
      <div data-premium-builder-inspector-actions="true" className="grid grid-cols-4 gap-1.5">
        <PanelButton
          title="Mover arriba"
          icon={ArrowUp}
          onClick={() => actions.onSectionMove?.(id, -1)}
          className={CELL}
        >
          Arriba
        </PanelButton>
        <PanelButton
          title="Mover abajo"
          icon={ArrowDown}
          onClick={() => actions.onSectionMove?.(id, 1)}
          className={CELL}
        >
          Abajo
        </PanelButton>
        <PanelButton
          title="Duplicar seccion"
          icon={Copy}
          disabled={isLocked}
          onClick={() => actions.onSectionDuplicate?.(id)}
          className={CELL}
        >
          Copiar
        </PanelButton>
        <PanelButton
          title={isKept ? "Seccion bloqueada" : "Eliminar seccion"}
          icon={Trash2}
          disabled={isKept}
          onClick={remove}
          className={CELL}
        >
          Borrar
        </PanelButton>
      </div>
      <div data-premium-builder-section-quick-actions="true" className="grid grid-cols-2 gap-1.5">
        <PanelButton icon={isVisible ? EyeOff : Eye} onClick={() => actions.onSectionToggle(id)}>
          {isVisible ? "Ocultar" : "Mostrar"}
        </PanelButton>
        <PanelButton disabled={isKept} onClick={remove}>
          {isKept ? "Bloqueado" : "Eliminar"}
        </PanelButton>
      </div>
    </div>
  );
});

/**
 * Declared below the component, which works because it is read only when the component renders,
 * after the module has run. The exclamation marks make these Tailwind classes important, so they
 * win over the button's own spacing and text size.
 */
const CELL = "flex-col gap-0.5! py-1.5! text-caption!";
