import type { ComponentProps } from "react";
import { OverlayMenu } from "../../ui/menu/OverlayMenu";

/** High enough for "back" to close an open menu before the page or dialog beneath it. */
export const DEBT_MENU_PRIORITY = 965;

interface DebtMenuProps extends Omit<ComponentProps<typeof OverlayMenu>, "layer" | "marks"> {
  /** Names the menu among the layers that "back" closes. */
  id: string;
}

/** A menu that opens beside its button. The first press elsewhere only closes it. */
export function DebtMenu({ id, ...menu }: DebtMenuProps) {
  return (
    <OverlayMenu
      {...menu}
      layer={{ id, priority: DEBT_MENU_PRIORITY }}
      marks={{ "data-finance-debt-popover": "true" }}
    />
  );
}
