/*
 * Decides which dialog about component groups is visible and what follows from its buttons. The
 * caller holds the open dialog in `open`, and the hook remembers whether the introduction was
 * seen, so creating a group leads either to the introduction or straight to the editor.
 */
import type { InventoryProduct } from "../../goods/model/productRecord";
import type { ListCompleteness } from "../../ui/EmptyList";
import type { ProductEditor } from "../editor/productEditor";
import { ComponentGroupsDialog } from "./ComponentGroupsDialog";
import { GroupsIntroDialog } from "./IntroDialogs";
import type { InventoryTexts } from "./inventoryTexts";
import { useSeenIntro } from "./useSeenIntro";

/**
 * The empty string means that no dialog is open, which the check `!open` below relies on.
 */
export type OpenGroupDialog = "" | "list" | "intro";

interface ComponentGroupDialogsProps {
  texts: InventoryTexts;
  inventory: readonly InventoryProduct[];
  productsOnDevice: ListCompleteness;
  canEdit: boolean;
  /** A text that identifies the person and the store. */
  scope: string;
  open: OpenGroupDialog;
  setOpen: (dialog: OpenGroupDialog) => void;
  editor: Pick<ProductEditor, "openComponentGroup" | "createComponentGroup">;
  onDelete: (group: InventoryProduct) => void;
}

/** Shows the list of component groups, and an introduction before the first one is created. */
export function ComponentGroupDialogs({ scope, open, setOpen, editor, ...list }: ComponentGroupDialogsProps) {
  const [isIntroSeen, markIntroSeen] = useSeenIntro(`quorvi-component-groups-intro:${scope}`);
  const close = () => setOpen("");
  // The list or introduction is closed before the editor opens, so that the two aren't shown on
  // top of each other.
  const create = () => {
    close();
    editor.createComponentGroup();
  };
  if (open === "intro") {
    // The introduction counts as seen once somebody goes on to create a group. Cancelling it
    // doesn't mark it, so it returns at the next attempt.
    const createFirst = () => {
      markIntroSeen();
      create();
    };
    return <GroupsIntroDialog texts={list.texts} onClose={close} onCreate={createFirst} />;
  }
  if (!open) return null;
  const edit = ({ id }: InventoryProduct) => {
    close();
    editor.openComponentGroup(id);
  };
  return (
    <ComponentGroupsDialog
      {...list}
      onClose={close}
      onCreate={isIntroSeen ? create : () => setOpen("intro")}
      onEdit={edit}
    />
  );
}
