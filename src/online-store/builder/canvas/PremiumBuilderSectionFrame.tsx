import { ArrowDown, ArrowUp, Copy, EyeOff, Trash2 } from "lucide-react";
import type { MouseEvent, ReactNode } from "react";
import { getPremiumSectionLabel, type PremiumBuilderSection } from "../../../store-design/builderSection";
import { getSectionResponsiveClasses, getSectionResponsiveStyle } from "../../storefront/builderSections/SectionFrame";
import { premiumSectionTypeIcons } from "../builderTables";
import { findEditTarget, type PremiumEditTarget } from "./editTarget";
import { PremiumCanvasActionButton } from "./PremiumCanvasActionButton";
import type { PremiumCanvasSectionActions } from "./sectionActions";
import "./canvas.css";

export type SelectSection = (sectionId: string, editTarget: PremiumEditTarget) => void;

interface PremiumBuilderSectionFrameProps {
  section: PremiumBuilderSection;
  isSelected: boolean;
  /** True while the page is shown as buyers see it, where nothing can be selected. */
  isPreview: boolean;
  onSelect: SelectSection;
  /** Missing for sections without a picture of their own. */
  onImageEdit?: (sectionId: string) => void;
  /** What can be done with the section; only set for the selected one. */
  actions?: PremiumCanvasSectionActions;
  /** Data attributes that describe what the section shows. */
  marks?: Record<`data-${string}`, string | undefined>;
  children: ReactNode;
}

/**
 * Draws a section on the canvas with the target of its links and its settings for each kind of screen, and lets the
 * owner select it.
 */
export function PremiumBuilderSectionFrame(props: PremiumBuilderSectionFrameProps) {
  const { section, isSelected, isPreview, onSelect, onImageEdit, marks, children } = props;
  const { id, type, responsive } = section;
  const find = (event: MouseEvent) => findEditTarget(event.target as Element, event);
  // A press selects the section and never reaches the links and buttons inside it.
  const choose = (event: MouseEvent) => {
    if (isTool(event.target)) return;
    event.stopPropagation();
    onSelect(id, find(event));
  };
  const editImage = (event: MouseEvent) => {
    if (!onImageEdit || isTool(event.target) || find(event) !== "media") return;
    event.stopPropagation();
    onImageEdit(id);
  };
  // A header gets no box of its own, since it stays at the top of the whole page.
  const isHeader = type === "header";
  const tools = !isPreview && (
    // biome-ignore lint/a11y: what is pressed beside a tool chooses nothing
    <div
      data-premium-builder-section-tools="true"
      onClick={(event) => event.stopPropagation()}
      className={`pointer-events-none z-40 ${isHeader ? "sticky top-0 h-0" : "absolute inset-0"}`}
    >
      <SectionTools {...props} />
    </div>
  );
  return (
    <section
      id={`builder-section-${id}`}
      aria-label={getPremiumSectionLabel(section)}
      {...marks}
      data-premium-builder-section={type}
      data-premium-builder-selected={isSelected}
      data-premium-builder-preview-section={isPreview ? id : undefined}
      onClickCapture={isPreview ? undefined : choose}
      onDoubleClickCapture={isPreview ? undefined : editImage}
      className={`group/section ${isHeader ? "contents" : "premium-section relative"} ${getSectionResponsiveClasses(responsive)}`}
      style={getSectionResponsiveStyle(responsive)}
    >
      {isHeader && tools}
      {children}
      {!isHeader && tools}
    </section>
  );
}

const isTool = (target: EventTarget) => (target as Element).closest("[data-premium-builder-section-tools]") !== null;

const DARK = "bg-gray-950 text-white";

/** Names the section and offers what can be done with it. The tools stay in sight while a long section is scrolled. */
function SectionTools({ section, isSelected, onSelect, actions }: PremiumBuilderSectionFrameProps) {
  const Icon = premiumSectionTypeIcons[section.type];
  return (
    <div className="sticky top-0 flex items-start justify-between gap-2 p-1.5 text-[12px]/[16px] [zoom:var(--canvas-unscale)]">
      <button
        type="button"
        onClick={() => onSelect(section.id, "content")}
        className={`pointer-events-auto flex min-w-0 items-center gap-1.5 rounded-[6px] px-2 py-1.5 font-semibold opacity-0 focus-visible:opacity-100 group-hover/section:opacity-100 ${isSelected ? "bg-[#2563eb] text-white" : DARK}`}
      >
        <Icon size={13} aria-hidden className="shrink-0" />
        <span className="truncate">{getPremiumSectionLabel(section)}</span>
      </button>
      {isSelected && actions && <ActionBar {...actions} />}
    </div>
  );
}

function ActionBar(actions: PremiumCanvasSectionActions) {
  const { locked, canMoveUp, canMoveDown, canDuplicate, canRemove } = actions;
  const { onMoveUp, onMoveDown, onDuplicate, onRemove } = actions;
  const buttons = [
    { action: "move-up", label: "Mover arriba", icon: ArrowUp, can: canMoveUp, onClick: onMoveUp },
    { action: "move-down", label: "Mover abajo", icon: ArrowDown, can: canMoveDown, onClick: onMoveDown },
    { action: "duplicate", label: "Duplicar seccion", icon: Copy, can: canDuplicate, onClick: onDuplicate },
    {
      action: "hide",
      label: locked ? "Bloqueado" : "Ocultar seccion",
      icon: EyeOff,
      can: canRemove,
      onClick: onRemove,
    },
    {
      action: "delete",
      label: locked ? "Seccion bloqueada" : "Eliminar seccion",
      icon: Trash2,
      can: canRemove,
      onClick: onRemove,
    },
  ];
  return (
    <div
      data-premium-builder-canvas-actions="true"
      // They appear where the section was pressed: the second press of a double click must not remove it.
      data-quorvi-replaced-by-tap
      className={`pointer-events-auto ml-auto flex shrink-0 gap-0.5 rounded-[8px] p-0.5 ${DARK}`}
    >
      {buttons.map(({ can, ...button }) => (
        <PremiumCanvasActionButton key={button.action} {...button} disabled={!can} />
      ))}
    </div>
  );
}
