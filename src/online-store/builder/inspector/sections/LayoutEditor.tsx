/*
 * Shows one of two views of a layout section: a notice with a detach button while the section
 * follows a global component, or else the tree editor. The editor reports a whole new tree, which
 * is passed on as a settings patch. The chosen node is kept in a store outside this component,
 * read through a hook and written when the editor selects a node.
 */
import { Unlink } from "lucide-react";
import type { PremiumBreakpoint } from "../../../../store-design/designSystem/recipes";
import { PanelButton } from "../../controls/PanelButton";
import { PanelCard } from "../../controls/panelParts";
import { chosenLayoutNode, useChosenLayoutNode } from "../../layout/chosenNode";
import { PremiumLayoutEditor } from "../../layout/PremiumLayoutEditor";
import type { SectionEditing } from "./sectionEditing";

interface LayoutEditorProps extends SectionEditing<"layout"> {
  /** The screen that the canvas shows. Changes are made for it. */
  deviceMode: PremiumBreakpoint;
  onDeviceMode: (device: PremiumBreakpoint) => void;
  /**
   * Called from the locked view only. The editor appears once the section comes back with
   * `detached` set to true or without an instance.
   */
  onDetach: () => void;
}

/** Edits a free layout. One that follows a global component can't be changed here. */
export function LayoutEditor({ section, onChange, catalog, deviceMode, onDeviceMode, onDetach }: LayoutEditorProps) {
  const { componentInstance, layoutTree } = section.settings;
  // The store holds the section's id beside the node's, so a choice belongs to one section. The
  // hook stands above the branch because React needs the same hooks on every render, locked or
  // not.
  const chosenId = useChosenLayoutNode(section.id);
  // Only `detached: true` unlocks an instance; a missing or false value keeps it linked. A section
  // without an instance is open for editing.
  const isLinked = componentInstance && componentInstance.detached !== true;
  return (
    <PanelCard
      title="Flex / Grid avanzado"
      text="Crea contenedores anidados y ordénalos con arrastre o Alt + flechas. Delete elimina el nodo seleccionado."
      data-premium-builder-layout-inspector="true"
    >
      {isLinked ? (
        <div
          data-premium-builder-linked-layout-locked="true"
          className="flex flex-col gap-2 rounded-control bg-surface-2 p-3 text-small"
        >
          <p className="font-medium">Estructura protegida por el componente global</p>
          <p className="text-muted">
            Editarla directamente rompería el vínculo y esos cambios podrían perderse al sincronizar. Desacopla primero
            para convertir esta instancia en un layout local editable.
          </p>
          <PanelButton icon={Unlink} onClick={onDetach} data-premium-builder-linked-layout-detach="true">
            Desacoplar y editar libremente
          </PanelButton>
        </div>
      ) : (
        <PremiumLayoutEditor
          key={section.id}
          value={layoutTree}
          catalog={catalog}
          onChange={(tree) => onChange({ layoutTree: tree })}
          breakpoint={deviceMode}
          onBreakpoint={onDeviceMode}
          selectedId={chosenId}
          onSelect={(nodeId) => chosenLayoutNode.setState({ sectionId: section.id, nodeId })}
        />
      )}
    </PanelCard>
  );
}
