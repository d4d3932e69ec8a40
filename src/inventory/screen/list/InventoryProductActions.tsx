/*
 * Draws a row of icon buttons for one product or component group. A list of button descriptions is
 * made first, from the kind of item and the handlers in the view, and is then rendered in that
 * order. Handlers decide what is offered: an action without one gets no button.
 */
import { Copy, Eye, EyeOff, type LucideIcon, PackagePlus, Pencil, Share2, Trash2 } from "lucide-react";
import { isComponentGroupItem } from "../../../goods/model/itemKinds";
import { isProductHiddenInAnyChannel } from "../../../goods/model/productChannelVisibility";
import { QuorviLoadingSpinner } from "../../../ui/controls/QuorviLoadingSpinner";
import type { InventoryItemActions, InventoryItemView } from "./itemView";
import { getListTexts } from "./listTexts";

interface ItemButton {
  /**
   * Serves as tooltip, as accessible name and as React key, so no two buttons of an item may share
   * one.
   */
  label: string;
  icon: LucideIcon;
  run: InventoryItemActions[keyof InventoryItemActions];
  /**
   * Disables the button and shows a spinner in place of its icon.
   */
  isBusy?: boolean;
  className?: string;
}

/** The buttons for everything that can be done with one product. */
export function InventoryProductActions(view: InventoryItemView) {
  return listButtons(view).map(({ label, icon: Icon, run, isBusy = false, className = "hover:text-ink" }) => (
    <button
      key={label}
      type="button"
      title={label}
      aria-label={label}
      disabled={isBusy}
      onClick={() => run?.(view.item)}
      className={`grid size-9 shrink-0 place-items-center rounded-control text-muted hover:bg-surface-2 pointer-coarse:size-11 ${className}`}
    >
      {isBusy ? <QuorviLoadingSpinner size={18} /> : <Icon size={18} strokeWidth={1.8} aria-hidden />}
    </button>
  ));
}

/**
 * What remains of the view after the named fields is collected in actions, including the handlers.
 */
function listButtons({ item, restaurantMode, isDuplicating, ...actions }: InventoryItemView): ItemButton[] {
  const texts = getListTexts(restaurantMode);
  const isGroup = isComponentGroupItem(item);
  // Being hidden in a single channel is enough for the other label and icon; the handler stays the
  // same.
  const isHidden = isProductHiddenInAnyChannel(item);
  const noun = isGroup ? texts.groupItem : texts.item;
  // Groups are never sold, so no channel shows them and nobody sends them to a customer.
  const forSale: ItemButton[] = [
    {
      label: isHidden ? texts.changeVisibility : texts.hide,
      icon: isHidden ? EyeOff : Eye,
      run: actions.onChangeVisibility,
    },
    { label: texts.share, icon: Share2, run: actions.onShare },
  ];
  const buttons: ItemButton[] = [
    { label: isGroup ? texts.addGroupStock : texts.addStock, icon: PackagePlus, run: actions.onOpenStock },
    ...(isGroup ? [] : forSale),
    { label: `Duplicar ${noun}`, icon: Copy, run: actions.onDuplicate, isBusy: isDuplicating },
    { label: `Editar ${noun}`, icon: Pencil, run: actions.onEdit },
    { label: `Eliminar ${noun}`, icon: Trash2, run: actions.onRequestDelete, className: "hover:text-bad" },
  ];
  // This has to come last, since the entries above are listed whether or not their handler exists.
  return buttons.filter(({ run }) => run);
}
