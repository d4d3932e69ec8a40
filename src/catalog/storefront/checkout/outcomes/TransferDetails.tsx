/*
 * Guides the buyer through a transfer made by hand: how much time is left, where the money goes
 * and how to confirm it. The data come from the transfer's instructions, and the page adds the
 * wording and the store's chat. Whether a chat exists changes several texts, because a buyer can
 * be asked for a receipt only if there is somewhere to send it. Once the transfer has expired, a
 * warning replaces all the payment data.
 */
import { Check, Copy, Landmark } from "lucide-react";
import { formatMoney, getDecimalMark } from "../../../../core/rules/money";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../../../ui/controls/QuorviButtons";
import { WhatsAppLogoIcon } from "../../../../ui/feedback/WhatsAppLogoIcon";
import { openWithoutReferrer } from "../../../../ui/openInNewWindow";
import { storefrontAccentButtonStyle } from "../../merchandising/accentButtonStyle";
import type { TransferInstructions } from "../checkoutRecords";
import { getCheckoutTexts } from "../checkoutTexts";
import { CheckoutCopyRow } from "./CheckoutCopyRow";
import {
  buildTransferConfirmationUrl,
  describeAccount,
  describeKeyType,
  describeTransfer,
  type TransferPage,
} from "./openTransfer";
import { useCopied } from "./useCopied";

interface TransferDetailsProps {
  transfer: TransferInstructions;
  page: TransferPage;
}

/** Shows where to transfer the money, with a button to copy each value, until the time is over. */
export function TransferDetails({ transfer, page }: TransferDetailsProps) {
  // `copied` names what was copied last, by a row's label or by `ALL`. One value serves all
  // buttons, so at most one of them shows the check mark if the labels differ.
  const { copied, copy } = useCopied();
  // An empty address means that the store has no chat. This is worked out before the check for
  // expiry because the warning needs it as well.
  const hasChat = buildTransferConfirmationUrl(transfer, page) !== "";
  // Returning here keeps the account and the copy buttons off the screen, so that nobody pays late
  // by habit. It has to stay below `useCopied`, since React needs the same hooks in each render.
  if (transfer.isExpired) return <ExpiredTransfer hasChat={hasChat} />;
  // For reading only. The copied amount is built from the plain number: where the decimal mark is
  // a comma, 92000.5 is copied as "92000,5", without a currency sign or separators for thousands.
  const total = formatMoney(transfer.total);
  // `label` is also the React key and the name under which a copy is remembered, so no two rows
  // may share one. `text` is what gets copied if it differs from the shown `value`. Rows with an
  // empty value are dropped by `CheckoutCopyRow`, which allows for a transfer with just a key or
  // just an account.
  const rows: { label: string; value: string; text?: string }[] = [
    { label: getCheckoutTexts(page).reference, value: transfer.orderId },
    // Banks accept no currency sign, and some read a dot as a decimal mark.
    { label: "Total exacto", value: total, text: String(transfer.total).replace(".", getDecimalMark()) },
    { label: `Llave Bre-B - ${describeKeyType(transfer)}`, value: transfer.transferKey },
    { label: describeAccount(transfer), value: transfer.accountNumber },
    { label: "Titular", value: transfer.holderName },
  ];
  const isAllCopied = copied === ALL;
  return (
    <>
      <PaymentWindow minutes={transfer.paymentWindowMinutes} hasChat={hasChat} />
      <section className="rounded-card border border-line px-4 py-3">
        <Destination transfer={transfer} />
        <dl className="divide-y divide-line">
          {rows.map(({ label, value, text = value }) => (
            <CheckoutCopyRow
              key={label}
              label={label}
              value={value}
              isCopied={copied === label}
              onCopy={() => void copy(label, text)}
            />
          ))}
        </dl>
        {transfer.instructions && (
          <p className="mt-2 select-text whitespace-pre-line border-line border-t pt-3">{transfer.instructions}</p>
        )}
      </section>
      <QuorviSecondaryButton
        icon={isAllCopied ? Check : Copy}
        autoLoading={false}
        onClick={() => copy(ALL, describeTransfer(transfer, page))}
      >
        {isAllCopied ? "Datos copiados" : "Copiar todos los datos"}
      </QuorviSecondaryButton>
    </>
  );
}

/**
 * Takes the place of a row's label when everything was copied at once, so it must never equal a
 * label.
 */
const ALL = "*";

/**
 * Opens the chat to confirm the payment. Hidden if the store has given no number, and instead checks its bank account.
 */
export function ConfirmTransferButton({ transfer, page, className }: TransferDetailsProps & { className?: string }) {
  const chat = buildTransferConfirmationUrl(transfer, page);
  // The same empty address that removes this button also switches the texts of `TransferDetails`
  // to those without a receipt.
  if (!chat) return null;
  return (
    <QuorviPrimaryButton
      icon={WhatsAppLogoIcon}
      iconSize={20}
      onClick={() => openWithoutReferrer(chat)}
      style={storefrontAccentButtonStyle}
      className={className}
    >
      Confirmar por WhatsApp
    </QuorviPrimaryButton>
  );
}

/**
 * With a chat the buyer is told to ask before transferring. Without one there is nobody to ask
 * here, so the text advises against transferring at all.
 */
function ExpiredTransfer({ hasChat }: { hasChat: boolean }) {
  return (
    <div className="rounded-control bg-warn-ground px-3 py-2 text-small">
      <p className="font-semibold text-warn">El plazo para pagar este pedido terminó.</p>
      <p>
        {hasChat
          ? "Si ya pagaste, envía el comprobante. Si no, pregunta antes de transferir: el pedido puede cancelarse."
          : "Si ya pagaste, espera a que la tienda lo confirme. Si no, no transfieras: el pedido puede cancelarse."}
      </p>
    </div>
  );
}

function PaymentWindow({ minutes, hasChat }: { minutes: number; hasChat: boolean }) {
  // Written as a negation so that `NaN` is caught, too, which `minutes <= 0` would let through.
  // Without a usable time no deadline is shown.
  if (!(minutes > 0)) return null;
  // Minutes are rounded but never fall below 1: 14.6 is shown as 15, and 0.4 as 1 instead of 0.
  return (
    <div className="rounded-control bg-warn-ground px-3 py-2 text-small">
      <p className="font-semibold text-warn">
        {hasChat ? "Realiza el pago y envia el comprobante" : "Realiza el pago"} en {Math.max(1, Math.round(minutes))}{" "}
        min.
      </p>
      <p>
        Es el plazo configurado por la tienda para validar el pago. El inventario permanece reservado hasta que la
        tienda confirme o cancele el pedido.
      </p>
    </div>
  );
}

function Destination({ transfer }: { transfer: TransferInstructions }) {
  const isKey = transfer.transferMethod === "breb";
  // For a key the method is the title and the bank stands below it. Any other transfer method
  // counts as a bank account and has the bank as its title.
  const [name, kind] = isKey ? ["Llave Bre-B", transfer.bank] : [transfer.bank, "Cuenta bancaria"];
  return (
    <div className="flex items-center gap-3 border-line border-b pb-3">
      <Landmark size={22} aria-hidden className="shrink-0 text-muted" />
      <div className="min-w-0">
        <p className="font-semibold">{name}</p>
        <p className="text-muted text-small">{kind}</p>
      </div>
    </div>
  );
}
