import type { ComponentProps } from "react";
import { OverlayMenu } from "../../ui/menu/OverlayMenu";

/** "Back" closes a menu of the debts before the page or the dialog beneath it. */
export const DEBT_MENU_PRIORITY = 965;

interface DebtMenuProps extends Omit<ComponentProps<typeof OverlayMenu>, "layer" | "marks"> {
  /** Of its back layer. */
  id: string;
}

/** What a button of the debts' screens opens beside it. A press elsewhere closes it, and does nothing else. */
export function DebtMenu({ id, ...menu }: DebtMenuProps) {
  return (
    <OverlayMenu
      {...menu}
      layer={{ id, priority: DEBT_MENU_PRIORITY }}
      marks={{ "data-finance-debt-popover": "true" }}
    />
  );
}
