/*
 * Picks the component groups out of the whole inventory and draws a card for each, with its number
 * of components and its stock. The dialog changes nothing itself: creating, editing and deleting
 * are passed to the caller's callbacks, and their buttons are left out for people who can't edit.
 */
import { Plus, Trash2 } from "lucide-react";
import { listComponentGroups } from "../../goods/model/itemKinds";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { getEffectiveProductStock } from "../../goods/stock/componentStock";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { EmptyList, type ListCompleteness } from "../../ui/EmptyList";
import { EmptyPlace } from "../../ui/EmptyPlace";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import type { InventoryTexts } from "./inventoryTexts";

interface ComponentGroupsDialogProps {
  texts: InventoryTexts;
  inventory: readonly InventoryProduct[];
  /**
   * Tells an inventory without groups from one whose products are still on their way to the
   * device.
   */
  productsOnDevice: ListCompleteness;
  canEdit: boolean;
  onCreate: () => void;
  onEdit: (group: InventoryProduct) => void;
  /**
   * Called directly by the card's button. The dialog neither asks for confirmation nor closes
   * itself, so both are up to the caller.
   */
  onDelete: (group: InventoryProduct) => void;
  onClose: () => void;
}

/** Lists the store's component groups, which the list of products leaves out. */
export function ComponentGroupsDialog(props: ComponentGroupsDialogProps) {
  // What remains in `actions` is what a card needs besides its group, so it can be spread on each
  // card. A new prop that cards shouldn't get has to be taken out here as well.
  const { inventory, productsOnDevice, onClose, onCreate, ...actions } = props;
  const { texts, canEdit } = actions;
  const groups = listComponentGroups(inventory);
  // An empty result goes through `EmptyList` together with the completeness, because groups may be
  // missing merely for not having arrived yet.
  return (
    <QuorviModal isOpen mobileFull title={texts.groups.title} onClose={onClose}>
      <div data-quorvi-component-groups-scroll="true" className="flex flex-col gap-3">
        <p className="text-muted">{texts.groups.note}</p>
        {canEdit && (
          <QuorviPrimaryButton icon={Plus} onClick={onCreate}>
            {texts.groups.create}
          </QuorviPrimaryButton>
        )}
        {groups.length ? (
          <ul className="flex flex-col gap-2">
            {groups.map((group) => (
              <GroupCard key={group.id} group={group} {...actions} />
            ))}
          </ul>
        ) : (
          <EmptyList completeness={productsOnDevice} loadingText="Cargando grupos...">
            <EmptyPlace text={texts.groups.empty} />
          </EmptyList>
        )}
      </div>
    </QuorviModal>
  );
}

/**
 * Picked from the dialog's props, so that the types of the card's callbacks can't drift away from
 * those of the dialog.
 */
type GroupCardProps = Pick<ComponentGroupsDialogProps, "texts" | "canEdit" | "onEdit" | "onDelete"> & {
  group: InventoryProduct;
};

function GroupCard({ texts, group, canEdit, onEdit, onDelete }: GroupCardProps) {
  // A group without a list of components counts as 0 instead of failing.
  const count = group.componentItems?.length ?? 0;
  // The stock is worked out with an empty list as the second argument, so no other product takes
  // part in it. For 3 components and a stock of 12, the line reads "3", the text from
  // `texts.groups.stock`, and "12". The delete button shows just an icon, hence its label for
  // screen readers.
  return (
    <li className="flex items-center gap-2 rounded-card border border-line bg-surface p-3">
      <div className="min-w-0 flex-1">
        <p className="font-semibold">{group.name || "Grupo sin nombre"}</p>
        <p className="text-muted text-small tabular-nums">
          {count} {texts.groups.stock} {getEffectiveProductStock(group, [])}
        </p>
      </div>
      {canEdit && (
        <>
          <QuorviSecondaryButton onClick={() => onEdit(group)}>Editar</QuorviSecondaryButton>
          <QuorviSecondaryButton
            icon={Trash2}
            title="Eliminar grupo"
            aria-label="Eliminar grupo"
            onClick={() => onDelete(group)}
            className="w-11 px-0"
          />
        </>
      )}
    </li>
  );
}
