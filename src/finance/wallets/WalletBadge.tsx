/*
 * Draws the small square that stands for an account; screen readers skip it, so the name has to be
 * beside it.
 */
import { getContrastTextColor, normalizeHexColor } from "../../core/rules/colours";
import type { PaymentWallet } from "../../sales/records/paymentWallet";
import { DEFAULT_WALLET_COLOR } from "./paymentWallets";

type WalletLook = Pick<PaymentWallet, "color" | "iconLabel"> & Partial<PaymentWallet>;

/** An account's picture, or its letters on its colour. */
export function WalletBadge({ color, iconLabel, imageDataUrl, imageUrl }: WalletLook) {
  // An unusable colour gives way to the default before the text colour is chosen, so the letters
  // always suit the ground.
  const ground = normalizeHexColor(color) || DEFAULT_WALLET_COLOR;
  const image = imageDataUrl || imageUrl;
  return (
    <span
      aria-hidden
      style={{ background: ground, color: getContrastTextColor(ground) }}
      className="grid size-9 shrink-0 place-items-center overflow-hidden rounded-control font-bold text-caption"
    >
      {image ? <img src={image} alt="" className="size-full object-cover" /> : iconLabel || "TR"}
    </span>
  );
}
