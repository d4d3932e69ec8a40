import { isQuorviNativeAndroid } from "../../../core/native/nativeBridge";
import { shareFile } from "../../../core/native/shareFile";
import { copyImage } from "../../../ui/images/copyImage";
import { getPayloadBlob } from "../../../ui/images/imagePayload";
import type { DebtPanel } from "../debtPanel";
import type { FinanceDebtRecord } from "../records/debtRecord";
import { buildDebtMovementReceiptImage, type DebtReceipt } from "./receiptImage";
import type { ReceiptSubject } from "./receiptTexts";

type ReceiptShell = Pick<DebtPanel["shell"], "showNotification">;

export const shareDebtMovementImage = (
  { shell }: DebtPanel,
  record: FinanceDebtRecord,
  subject: ReceiptSubject,
): Promise<boolean> => shareDebtMovementReceipt(shell, buildDebtMovementReceiptImage(record, subject));

/**
 * Returns true, after telling the person, when the receipt went to another application or, where none accepts it, to
 * the clipboard. Call it directly from the press, as `copyImage` requires.
 */
export async function shareDebtMovementReceipt(
  { showNotification }: ReceiptShell,
  { image, filename, kind, title }: DebtReceipt,
): Promise<boolean> {
  const label = kind === "payment" ? "pago" : "aumento";
  // The picture has to be on the clipboard before the other application opens: some accept it only from there.
  const copying = copyImage({ image, filename }).catch(() => false);
  const file = await image.then(getPayloadBlob).catch(() => undefined);
  if (!file) {
    showNotification(`No se pudo crear la imagen del ${label}.`, "error");
    return false;
  }
  const isCopied = await copying;
  const outcome = await shareFile({ file, filename, title, ...SHARE_TEXTS[kind] }).catch(() => "unavailable" as const);
  const copied = `Imagen del ${label} copiada al portapapeles.`;
  switch (outcome) {
    case "shared":
      showNotification(
        isCopied ? "Imagen copiada y lista para compartir." : `Imagen del ${label} lista para compartir.`,
      );
      return true;
    case "cancelled":
      showNotification(isCopied && isQuorviNativeAndroid() ? copied : `No se compartio la imagen del ${label}.`);
      return false;
    default:
      if (isCopied) showNotification(copied);
      else showNotification(describeFailure(label), "error");
      return isCopied;
  }
}

const SHARE_TEXTS = {
  payment: { text: "Este es el comprobante de tu abono", dialogTitle: "Compartir pago Quorvi" },
  balance_adjustment: {
    text: "Este es el comprobante del aumento de saldo",
    dialogTitle: "Compartir aumento de saldo",
  },
};

const describeFailure = (label: string): string =>
  isQuorviNativeAndroid()
    ? "No se pudo abrir aplicaciones para compartir la imagen."
    : `No se pudo compartir ni copiar la imagen del ${label}.`;
