import { Check, Copy, Landmark } from "lucide-react";
import { useStore } from "zustand";
import { formatMoney } from "../../../../core/rules/money";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../../../ui/controls/QuorviButtons";
import { WhatsAppLogoIcon } from "../../../../ui/feedback/WhatsAppLogoIcon";
import { openWithoutReferrer } from "../../../../ui/openInNewWindow";
import { storefrontAccentButtonStyle } from "../../merchandising/accentButtonStyle";
import { CheckoutNotice } from "../CheckoutNotice";
import type { TransferInstructions } from "../checkoutRecords";
import type { CheckoutViewProps } from "../checkoutState";
import { getCheckoutTexts } from "../checkoutTexts";
import { CheckoutCopyRow } from "./CheckoutCopyRow";
import { OrderNoticesSwitch } from "./OrderNoticesCard";
import { OutcomeActions } from "./OutcomeActions";
import { OutcomeHeading } from "./OutcomeHeading";
import { buildTransferConfirmationUrl, describeAccount, describeKeyType, describeTransfer } from "./transferDetails";
import { useCopied } from "./useCopied";

/** The order stands, and waits for the buyer's transfer. */
export function TransferOutcome({ checkout, page, onClose }: CheckoutViewProps) {
  const transfer = useStore(checkout.store, (state) => state.transfer);
  const { copied, copy } = useCopied();
  if (!transfer) return null;
  const texts = getCheckoutTexts(page);
  const total = formatMoney(transfer.total);
  const rows: { label: string; value: string; text?: string }[] = [
    { label: texts.reference, value: transfer.orderId },
    // Banks take no currency sign, and some read a dot as a decimal mark.
    { label: "Total exacto", value: total, text: String(transfer.total) },
    { label: `Llave Bre-B - ${describeKeyType(transfer)}`, value: transfer.transferKey },
    { label: describeAccount(transfer), value: transfer.accountNumber },
    { label: "Titular", value: transfer.holderName },
  ];
  const isAllCopied = copied === ALL;
  return (
    <div className="flex flex-col gap-4">
      <OutcomeHeading sign="waiting" title={texts.created}>
        {texts.reserved}
      </OutcomeHeading>
      <CheckoutNotice checkout={checkout} />
      <PaymentWindow minutes={transfer.paymentWindowMinutes} />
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
      <OrderNoticesSwitch checkout={checkout} page={page} />
      <QuorviSecondaryButton
        icon={isAllCopied ? Check : Copy}
        autoLoading={false}
        onClick={() => copy(ALL, describeTransfer(transfer, page))}
      >
        {isAllCopied ? "Datos copiados" : "Copiar todos los datos"}
      </QuorviSecondaryButton>
      <OutcomeActions
        page={page}
        onClose={onClose}
        nextStep={
          <QuorviPrimaryButton
            icon={WhatsAppLogoIcon}
            iconSize={20}
            onClick={() => openWithoutReferrer(buildTransferConfirmationUrl(transfer, page))}
            style={storefrontAccentButtonStyle}
            className="col-span-2"
          >
            Confirmar por WhatsApp
          </QuorviPrimaryButton>
        }
      />
    </div>
  );
}

const ALL = "*";

function PaymentWindow({ minutes }: { minutes: number }) {
  if (!(minutes > 0)) return null;
  return (
    <div className="rounded-control bg-warn-ground px-3 py-2 text-small">
      <p className="font-semibold text-warn">
        Realiza el pago y envia el comprobante en {Math.max(1, Math.round(minutes))} min.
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
