import { findCartApproval, nameCartApproval } from "../cart/discounts/discountAgreement";
import type { DiscountRequest } from "../cart/discounts/discountRequest";
import { buildDiscountRequest } from "../cart/discounts/sendDiscountRequest";
import { sellsTooCheap } from "../commit/saleChecks";
import { mayApproveDiscounts } from "../sale/posDerived";
import type { PosSaleState } from "../sale/posSaleState";
import type { PosShell } from "../sale/posShell";
import { readSaleInCommit, type SaleInCommit } from "../sale/saleInCommit";
import type { SavedCart } from "./savedCart";

/**
 * Whoever may approve discounts and puts a cart aside has agreed to its prices, whoever charges it. Where a cashier's limit would
 * refuse them, an approved request goes beside the cart. Undefined where none is needed.
 */
export function approveCart({ sale, shell }: SaleInCommit, savedCart: SavedCart): DiscountRequest | undefined {
  if (!mayApproveDiscounts(shell.settings)) return undefined;
  // An earlier one would go on allowing what was agreed on then.
  const isRenewed = findCartApproval(savedCart.id, shell.data.discountRequests) !== undefined;
  if (!isRenewed && !isRefusedToCashier(sale, shell)) return undefined;
  const { updatedAt = "" } = savedCart;
  return {
    ...buildDiscountRequest(sale, shell),
    id: nameCartApproval(savedCart.id),
    status: "approved",
    savedCartId: savedCart.id,
    savedCartStates: [updatedAt],
    approvedDiscount: sale.discountPercent,
    approvedBy: shell.settings.selectedProfile?.name ?? "",
    approvedAt: updatedAt,
    date: updatedAt,
    updatedAt,
  };
}

function isRefusedToCashier(sale: PosSaleState, shell: PosShell): boolean {
  const settings = { ...shell.settings, selectedProfile: null };
  // What was agreed on for the cart that this one came from holds for that one alone.
  const commit = readSaleInCommit({ ...sale, loadedSavedCartId: "" }, { ...shell, settings });
  return commit.totals.discountNeedsApproval || Boolean(sellsTooCheap(commit));
}
