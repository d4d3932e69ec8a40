/*
 * Lists the sections of the active page as a tree whose rows can be selected, hidden, moved,
 * duplicated, removed or dragged. The order itself lives in the builder document: rows report ids
 * and offsets to the parent, and the list is read again from the next document. The panel keeps
 * the id of the dragged section, which the rows share to decide whether they take a drop. Clicks
 * pass through the tree's capture handler before they reach a button, which lets a repeated press
 * on an arrow go on moving the same section.
 */
import { ArrowDown, ArrowUp, Copy, Eye, EyeOff, Trash2 } from "lucide-react";
import { type DragEvent, type KeyboardEvent, type MouseEvent, useRef, useState } from "react";
import type { PremiumBuilder } from "../../../store-design/builderDocument";
import { getPremiumSectionLabel, type PremiumBuilderSection } from "../../../store-design/builderSection";
import { listPremiumPageSections } from "../../../store-design/documentPages";
import { buildPremiumCanvasSectionActions } from "../canvas/sectionActions";
import { PanelHead } from "../controls/panelParts";
import { SectionSummary } from "../controls/SectionSummary";
import { SmallIconButton } from "../controls/SmallIconButton";

interface PremiumBuilderSectionsPanelProps {
  builder: PremiumBuilder;
  selectedId: string;
  onSelect: (sectionId: string) => void;
  onToggle: (sectionId: string) => void;
  onReorder: (sectionId: string, offset: number) => void;
  /**
   * The only position is "before", so a drop can't put a section after the last one; the arrows do
   * that.
   */
  onDrop: (sectionId: string, targetId: string, position: "before") => void;
  onDuplicate: (sectionId: string) => void;
  onRemove: (sectionId: string) => void;
}

/** Lists all sections of the active page from top to bottom, including hidden ones. */
export function PremiumBuilderSectionsPanel({ builder, ...handlers }: PremiumBuilderSectionsPanelProps) {
  // Kept here and not in a row, because the row under the pointer must know which other row is
  // being dragged.
  const [draggedId, setDraggedId] = useState("");
  // Both functions must come from the same call, as they share its refs: move records what an
  // arrow did, and repeat does it again.
  const { repeat, move } = useRepeatedMove(handlers.onReorder);
  const sections = listPremiumPageSections(builder);
  const sectionIds = sections.map(({ id }) => id);
  return (
    <div className="flex flex-col gap-4 p-4">
      <PanelHead
        eyebrow="Secciones"
        title="Orden de la página"
        text="Arrastra una sección sobre otra para ponerla antes de ella, o usa las flechas."
      />
      <div
        role="tree"
        aria-label="Secciones de la pagina"
        onKeyDown={moveToRow}
        onClickCapture={repeat}
        data-premium-builder-layers="true"
        className="flex flex-col gap-1"
      >
        {sections.map((section) => (
          <SectionRow
            key={section.id}
            {...handlers}
            onReorder={move}
            section={section}
            sectionIds={sectionIds}
            draggedId={draggedId}
            onDrag={setDraggedId}
          />
        ))}
      </div>
    </div>
  );
}

/**
 * Counted in milliseconds from the previous press, not from the first, so a series may last as
 * long as somebody keeps pressing.
 */
const REPEATED_WITHIN_MS = 2_000;
/**
 * The distance in CSS pixels that the pointer may drift between two presses.
 */
const STILL_PX = 8;

/**
 * Lets somebody press an arrow again and again to move a section further. Its row leaves the pointer with each press, so
 * the next one would select the section that has come there, and a third would hide it.
 */
function useRepeatedMove(onReorder: PremiumBuilderSectionsPanelProps["onReorder"]) {
  // The last click of a pointer. Refs are enough here, since neither value is drawn and changing
  // them need not render the panel.
  const press = useRef<MouseEvent>(undefined);
  // The move to do again; undefined when the last press didn't move anything.
  const again = useRef<() => void>(undefined);
  return {
    // Runs in the capture phase, before the button's own handler. On a first press it finds
    // nothing to repeat and lets the click through, and the arrow then calls move. A second press
    // in the same place finds that move and does it in place of whatever button now lies under the
    // pointer.
    repeat(event: MouseEvent) {
      const last = press.current;
      // A click without a count comes from the keyboard, whose focus stays with the row.
      press.current = event.detail > 0 ? event : undefined;
      const isRepeated = last && press.current && isSamePlace(last, event);
      // A press elsewhere or after too long a pause ends the series. Without this, an old move
      // could replace a later click.
      if (!isRepeated) again.current = undefined;
      if (!again.current) return;
      // Keeps the click from the row that has come under the pointer, which would otherwise be
      // selected or changed.
      event.stopPropagation();
      again.current();
    },
    move(sectionId: string, offset: number) {
      again.current = () => onReorder(sectionId, offset);
      onReorder(sectionId, offset);
    },
  };
}

/**
 * Both limits must hold. A press 1,500 ms later and 3 px across and 4 px down is 5 px away and
 * counts as the same place; one 6 px across and 6 px down is about 8.5 px away and doesn't.
 */
const isSamePlace = (last: MouseEvent, next: MouseEvent): boolean =>
  next.timeStamp - last.timeStamp <= REPEATED_WITHIN_MS &&
  Math.hypot(next.clientX - last.clientX, next.clientY - last.clientY) <= STILL_PX;

/** Moves the focus from row to row with the arrow keys. Tab moves through the buttons of a row. */
function moveToRow(event: KeyboardEvent<HTMLElement>): void {
  // Other keys give undefined here and leave the function below with their usual effect intact.
  const step = { ArrowUp: -1, ArrowDown: 1 }[event.key];
  const rows = [...event.currentTarget.children];
  // The rows must be direct children of the tree for this search. With three rows, ArrowDown in
  // the second gives index 2, the last row; there it gives index 3, which is undefined, so the
  // focus stays at the end and doesn't wrap.
  const next = step && rows[rows.findIndex((row) => row.contains(event.target as Element)) + step];
  if (!next) return;
  event.preventDefault();
  // The first button of a row is the one that selects it, so the focus never lands on the buttons
  // that hide or remove.
  next.querySelector("button")?.focus();
}

interface SectionRowProps extends Omit<PremiumBuilderSectionsPanelProps, "builder"> {
  section: PremiumBuilderSection;
  /** The sections of the page, from top to bottom. */
  sectionIds: readonly string[];
  /** The id of the dragged section; empty for none. */
  draggedId: string;
  onDrag: (sectionId: string) => void;
}

function SectionRow(props: SectionRowProps) {
  const { section, selectedId, sectionIds, draggedId, onDrag } = props;
  const { onSelect, onToggle, onDrop } = props;
  // The onReorder passed in here is the panel's move, not the parent's callback, so that an arrow
  // press is recorded for repeating.
  const actions = buildPremiumCanvasSectionActions(section, sectionIds, {
    onSectionMove: props.onReorder,
    onSectionDuplicate: props.onDuplicate,
    onSectionRemove: props.onRemove,
  });
  const { id, type, locked, visible } = section;
  const label = getPremiumSectionLabel(section);
  // A locked row refuses drops, and so does the dragged row itself. An empty draggedId means that
  // what is over the row is not a section of this list.
  const takesDrop = !locked && draggedId !== "" && draggedId !== id;
  const isSelected = id === selectedId;
  const startDrag = ({ dataTransfer }: DragEvent) => {
    dataTransfer.effectAllowed = "move";
    // The drop reads draggedId and not this text, so dropping text from elsewhere moves nothing.
    dataTransfer.setData("text/plain", id);
    onDrag(id);
  };
  const drop = (event: DragEvent) => {
    // Stops the browser from handling the dropped content itself. The matching call in onDragOver
    // is what allows a drop on this row at all.
    event.preventDefault();
    // Clearing first is harmless: takesDrop and draggedId below still hold the values of this
    // render.
    onDrag("");
    if (takesDrop) onDrop(draggedId, id, "before");
  };
  return (
    <div
      role="treeitem"
      aria-label={label}
      aria-selected={isSelected}
      tabIndex={-1}
      data-premium-builder-layer={id}
      data-premium-builder-layer-dragging={draggedId === id ? "true" : undefined}
      draggable={!locked}
      onDragStart={startDrag}
      onDragEnd={() => onDrag("")}
      onDragOver={(event) => takesDrop && event.preventDefault()}
      onDrop={drop}
      className={`group relative rounded-control border ${isSelected ? "border-ink bg-surface-2" : "border-transparent hover:bg-surface-2"} ${draggedId === id ? "opacity-50" : ""} ${takesDrop ? "hover:border-t-ink" : ""}`}
    >
      <button
        type="button"
        aria-label={`Editar ${label}`}
        data-quorvi-replaced-by-tap
        onClick={() => onSelect(id)}
        className={`flex min-h-11 w-full items-center px-2.5 py-1 text-left ${visible ? "" : "opacity-50"}`}
      >
        <SectionSummary type={type} name={label} note={visible ? undefined : "oculta"} />
      </button>
      {/* Only shown for the selected row: a press that is meant to select another row must not hide or remove it. */}
      <div
        className={`absolute inset-y-0 right-1 flex items-center bg-surface-2 pl-1 pointer-coarse:static pointer-coarse:justify-end ${isSelected ? "" : "pointer-fine:hidden pointer-fine:group-has-focus-visible:flex"}`}
      >
        <SmallIconButton
          icon={visible ? Eye : EyeOff}
          name={visible ? "Ocultar seccion" : "Mostrar seccion"}
          onClick={() => onToggle(id)}
        />
        <SmallIconButton icon={ArrowUp} name="Mover arriba" disabled={!actions.canMoveUp} onClick={actions.onMoveUp} />
        <SmallIconButton
          icon={ArrowDown}
          name="Mover abajo"
          disabled={!actions.canMoveDown}
          onClick={actions.onMoveDown}
        />
        {actions.canDuplicate && <SmallIconButton icon={Copy} name="Duplicar seccion" onClick={actions.onDuplicate} />}
        {actions.canRemove && <SmallIconButton icon={Trash2} name="Eliminar seccion" onClick={actions.onRemove} />}
      </div>
    </div>
  );
}
