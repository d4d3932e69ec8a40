import { normalizeHexColor } from "../../core/rules/colours";
import { roundAmount } from "../../core/rules/recordAmounts";
import { cutText } from "../../core/rules/text";
import { cashWallet, DEFAULT_WALLET_COLOR, transferWallet } from "./paymentWallets";

interface WalletAccount {
  storeId: string;
  /** Made once with `createWalletAccountId`: saving the account again has to keep it. */
  walletId: string;
  name: string;
  color: string;
  iconLabel: string;
  imageDataUrl?: string;
  imageUrl?: string;
  openingBalance: number;
  profile: { id: string; name?: string } | null;
}

export const createWalletAccountId = () => `transfer-${Date.now()}`;

/** The finance record that holds an account's settings. */
export function buildWalletAccountRecord(account: WalletAccount) {
  const { storeId, walletId, name, color, iconLabel, openingBalance, profile } = account;
  const now = new Date().toISOString();
  return {
    storeId,
    type: "payment_wallet",
    financeScope: "payment_wallet",
    paymentWalletMovementType: "wallet_config",
    movementType: "wallet_config",
    walletId: walletId.trim(),
    walletMethod: (walletId === cashWallet.id ? cashWallet : transferWallet).method,
    walletName: cutText(name.trim(), 80),
    walletColor: normalizeHexColor(color) || DEFAULT_WALLET_COLOR,
    walletIconLabel: cutText(iconLabel.trim(), 4).toUpperCase(),
    walletImageDataUrl: (account.imageDataUrl ?? "").trim(),
    walletImageUrl: (account.imageUrl ?? "").trim(),
    openingBalance: roundAmount(openingBalance),
    amount: 0,
    date: now,
    updatedAt: now,
    profileId: profile?.id || "admin",
    profileName: profile?.name || "Admin",
  };
}
