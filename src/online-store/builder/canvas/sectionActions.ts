import type { PremiumBuilderSection } from "../../../store-design/builderSection";

/** What can be done with a section on the shown page. */
export interface PremiumCanvasSectionActions {
  locked: boolean;
  canMoveUp: boolean;
  canMoveDown: boolean;
  canDuplicate: boolean;
  canRemove: boolean;
  onMoveUp: () => void;
  onMoveDown: () => void;
  onDuplicate: () => void;
  onRemove: () => void;
}

export interface PremiumCanvasSectionHandlers {
  /** An offset of -1 moves the section up. */
  onSectionMove: (sectionId: string, offset: number) => void;
  onSectionDuplicate: (sectionId: string) => void;
  onSectionRemove: (sectionId: string) => void;
}

const isEdge = (id: string | undefined) => id === "header" || id === "footer";

/**
 * Builds the actions of one section. `sectionIds` has the hidden sections too, since they keep their places in the
 * page's order: one step may change nothing that can be seen.
 */
export function buildPremiumCanvasSectionActions(
  { id, locked: isLocked }: Pick<PremiumBuilderSection, "id" | "locked">,
  sectionIds: readonly string[],
  { onSectionMove, onSectionDuplicate, onSectionRemove }: PremiumCanvasSectionHandlers,
): PremiumCanvasSectionActions {
  const locked = isLocked || isEdge(id);
  const place = sectionIds.indexOf(id);
  const hasRoom = (neighbour: string | undefined) => !locked && neighbour !== undefined && !isEdge(neighbour);
  return {
    locked,
    canMoveUp: hasRoom(sectionIds[place - 1]),
    canMoveDown: hasRoom(sectionIds[place + 1]),
    canDuplicate: !locked,
    canRemove: !locked && id !== "catalog",
    onMoveUp: () => onSectionMove(id, -1),
    onMoveDown: () => onSectionMove(id, 1),
    onDuplicate: () => onSectionDuplicate(id),
    onRemove: () => onSectionRemove(id),
  };
}
