import { type RefObject, useEffect, useRef, useState } from "react";
import { formatMoney } from "../../core/rules/money";
import { roundTo } from "../../core/rules/rounding";
import { firstText } from "../../core/rules/text";
import type { CustomerRecord } from "../../customers/customerRecord";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviTabs } from "../../ui/controls/QuorviSegmentedControl";
import { FoldedSection } from "../../ui/FoldedSection";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import type { RestaurantLoyaltySettings } from "../loyalty/restaurantLoyaltyDomain";
import type { RestaurantOrder } from "../orders/restaurantOrder";
import { getRestaurantAcceptedPaymentMethods, type RestaurantPaymentSettings } from "../settings/paymentSettings";
import { AccountRecoveryNotice } from "./AccountRecoveryNotice";
import type { AccountActions } from "./accountActionTypes";
import { getCheckName } from "./accountAmounts";
import { ASK_TO_WAIVE } from "./discountLimit";
import { type DinerRegistration, LoyaltyBlock } from "./LoyaltyBlock";
import { MissingDishes, type MissingDishesProps } from "./MissingDishes";
import { PaymentForm } from "./PaymentForm";
import { awaitsTransfer, getAccountMethodLabel, getPaymentStatusLabel } from "./paymentWords";
import { getRemainingAmount, ReversalDialog } from "./ReversalDialog";
import {
  type AccountCheck,
  type AccountFiscal,
  type AccountPayment,
  describeOverpaid,
  type RestaurantAccount,
} from "./restaurantAccount";
import { SplitForm } from "./SplitForm";
import { WaiverDialog } from "./WaiverDialog";

export interface AccountPanelProps {
  order: RestaurantOrder;
  customers: readonly CustomerRecord[];
  /** Registers guests who come for the first time. */
  registration: DinerRegistration;
  loyaltySettings: RestaurantLoyaltySettings;
  paymentSettings: RestaurantPaymentSettings;
  /** The percentage that this person may take off an account. */
  discountLimit: number;
  /** The percentage that this person may leave uncharged. */
  waiverLimit: number;
  actions: AccountActions;
  /** Those that ran out, over all orders of the account. */
  missingDishes: MissingDishesProps["dishes"];
  onRemoveMissing: MissingDishesProps["onRemove"];
  /** The order is being changed. */
  busy: boolean;
  refreshing: boolean;
  onRefresh?: () => void;
  onClose: () => void;
}

/** What a table's guests owe: divided, tipped, paid in several ways, and given back. */
export function RestaurantAccountPanel(props: AccountPanelProps) {
  const { order, busy, refreshing, onRefresh, onClose } = props;
  const { account } = order;
  const shownCheckId = useRef("");
  return (
    <QuorviModal
      isOpen
      title={`Cuenta · ${firstText(order.tableLabel, order.customerName, order.orderNumber)}`}
      maxWidth="sm:max-w-3xl"
      mobileFull
      allowTouchScroll
      backLayerId="restaurant:account"
      backLayerLabel="Cuenta abierta"
      backLayerPriority={940}
      onClose={busy ? undefined : onClose}
      bodyClassName="flex flex-col gap-4"
    >
      <AccountFigures account={account} />
      <MissingDishes dishes={props.missingDishes} busy={busy} onRemove={props.onRemoveMissing} />
      {account?.checks.length ? (
        // A changed account gets a new form: what somebody typed was meant for the former one.
        <OpenAccount key={JSON.stringify(account)} {...props} account={account} shownCheckId={shownCheckId} />
      ) : (
        <AccountRecoveryNotice refreshing={refreshing} onRefresh={onRefresh}>
          La orden llegó sin una distribución de cuentas verificable. Quorvi no la marcará como pagada. Actualiza los
          pedidos para recuperar el saldo antes de cobrar.
        </AccountRecoveryNotice>
      )}
    </QuorviModal>
  );
}

function AccountFigures({ account }: { account: RestaurantAccount | null }) {
  const { originalTotal = 0, chargeAmount = 0, discountAmount = 0 } = account ?? {};
  const { loyaltyDiscountAmount = 0, waivedAmount = 0 } = account ?? {};
  const balance = account?.checks.length ? account.balanceDue : null;
  const figures = {
    Consumo: formatMoney(originalTotal),
    Ajustes: formatMoney(chargeAmount - discountAmount - loyaltyDiscountAmount - waivedAmount),
    "Propina aceptada": formatMoney(account?.tipAmount ?? 0),
    "Saldo real": balance === null ? "Por confirmar" : formatMoney(balance),
  };
  return (
    <dl className="grid grid-cols-2 gap-x-4 gap-y-2 rounded-card bg-surface-2 p-4 sm:grid-cols-4">
      {Object.entries(figures).map(([label, figure]) => (
        <div key={label}>
          <dt className="text-muted text-small">{label}</dt>
          <dd className="font-bold text-title tabular-nums">{figure}</dd>
        </div>
      ))}
    </dl>
  );
}

type Task = "payment" | "split";

interface OpenAccountProps extends AccountPanelProps {
  account: RestaurantAccount;
  /** The check whose money somebody is taking. It stays on the screen while the account changes, until it is paid. */
  shownCheckId: RefObject<string>;
}

function OpenAccount({ account, ...props }: OpenAccountProps) {
  const { order, paymentSettings, discountLimit, actions, busy } = props;
  const [task, setTask] = useState<Task>("payment");
  return (
    <>
      <QuorviTabs
        aria-label="Gestión de la cuenta"
        value={task}
        onChange={setTask}
        options={[
          { value: "payment", label: "Cobrar" },
          { value: "split", label: "Dividir o recombinar" },
        ]}
      />
      {task === "payment" ? (
        <Collection {...props} account={account} />
      ) : (
        <SplitForm
          account={account}
          discountsEnabled={paymentSettings.discountsEnabled}
          discountLimit={discountLimit}
          busy={busy}
          onSave={async (distribution) => {
            if (await actions.onAccountConfigure(order, distribution)) setTask("payment");
          }}
        />
      )}
    </>
  );
}

/** Choose a check, and take its money. */
function Collection({ account, shownCheckId, ...props }: OpenAccountProps) {
  const { order, customers, registration, loyaltySettings, paymentSettings, waiverLimit } = props;
  const { actions, busy, refreshing, onRefresh } = props;
  const [chosenId, setChosenId] = useState(() => {
    const unpaid = account.checks.filter(({ balanceDue }) => balanceDue);
    return (unpaid.find(({ id }) => id === shownCheckId.current) ?? unpaid[0])?.id;
  });
  const [isWaiving, setIsWaiving] = useState(false);
  const check = account.checks.find(({ id }) => id === chosenId) ?? account.checks[0];
  useEffect(() => {
    shownCheckId.current = check?.id ?? "";
  }, [shownCheckId, check?.id]);
  if (!check) return null;
  const { balanceDue } = check;
  const methods = getRestaurantAcceptedPaymentMethods(paymentSettings);
  return (
    <>
      {account.overpaidAmount > 0 && (
        <p role="status" className="rounded-control bg-warn-ground px-3 py-2 text-warn">
          {describeOverpaid(account)}
        </p>
      )}
      {account.checks.length > 1 && <CheckCards checks={account.checks} chosen={check} onChoose={setChosenId} />}
      {loyaltySettings.enabled && (
        <LoyaltyBlock
          key={`points ${check.id}`}
          order={order}
          check={check}
          customers={customers}
          registration={registration}
          settings={loyaltySettings}
          busy={busy}
          onRead={actions.onLoyaltyGetAccount}
          onLink={async (link) => {
            const answer = await actions.onLoyaltyLink(order, check, link);
            // The diner's allergies come with the orders.
            if (answer) onRefresh?.();
            return answer;
          }}
          onRedeem={(points) => actions.onLoyaltyRedeem(order, check, points)}
          onCancelRedemption={() => actions.onLoyaltyCancelRedemption(order, check)}
        />
      )}
      {balanceDue === null ? (
        <AccountRecoveryNotice refreshing={refreshing} onRefresh={onRefresh}>
          El saldo de esta cuenta está incompleto. Actualiza los pedidos antes de registrar un cobro o confirmar que
          está pagada.
        </AccountRecoveryNotice>
      ) : balanceDue === 0 ? (
        <p role="status" className="rounded-control bg-good-ground px-3 py-3 font-semibold text-good text-input">
          {check.waivedAmount > 0
            ? `Esta cuenta está saldada: no se cobrarán ${formatMoney(check.waivedAmount)}.`
            : "Esta cuenta está pagada."}
          {check.waiverNote && <span className="block font-normal text-body">{check.waiverNote}</span>}
        </p>
      ) : (
        <PaymentForm
          // When the accepted methods change, the form begins anew, so that nobody pays by one that the restaurant has
          // just stopped accepting.
          key={[check.id, ...methods.map(({ id }) => id)].join()}
          check={{ ...check, balanceDue }}
          methods={methods}
          tipPercent={Math.min(10, account.fiscal.suggestedTipPercent)}
          isPaidOnReceipt={order.isPaidOnReceipt}
          isByTransfer={awaitsTransfer(order)}
          busy={busy}
          onPay={(payment) => actions.onAccountPay(order, payment)}
        />
      )}
      {check.waivedAmount > 0 && (
        <QuorviSecondaryButton disabled={busy} onClick={() => actions.onAccountCancelWaiver(order, check.id)}>
          Sí se cobrarán {formatMoney(check.waivedAmount)}
        </QuorviSecondaryButton>
      )}
      {balanceDue !== null &&
        balanceDue > 0 &&
        (waiverLimit > 0 ? (
          <QuorviSecondaryButton disabled={busy} onClick={() => setIsWaiving(true)}>
            No se cobrará
          </QuorviSecondaryButton>
        ) : (
          <p className="text-muted">{ASK_TO_WAIVE}</p>
        ))}
      {balanceDue !== null && isWaiving && (
        <WaiverDialog
          account={account}
          check={{ id: check.id, balanceDue }}
          limit={waiverLimit}
          busy={busy}
          onWaive={(waiver) => actions.onAccountWaive(order, waiver)}
          onClose={() => setIsWaiving(false)}
        />
      )}
      <PaymentHistory {...props} account={account} />
      <FiscalNote {...account.fiscal} />
    </>
  );
}

interface CheckCardsProps {
  checks: readonly AccountCheck[];
  chosen: AccountCheck;
  onChoose: (id: string) => void;
}

function CheckCards({ checks, chosen, onChoose }: CheckCardsProps) {
  return (
    <fieldset className="grid gap-2 sm:grid-cols-2">
      <legend className="sr-only">Cuentas</legend>
      {checks.map((check) => (
        <button
          key={check.id}
          type="button"
          aria-pressed={check === chosen}
          onClick={() => onChoose(check.id)}
          className={`flex min-h-16 items-center gap-3 rounded-card border px-4 py-2 text-left ${check === chosen ? "border-transparent bg-chosen text-on-chosen" : "border-line hover:border-ink"}`}
        >
          <span className="min-w-0 flex-1">
            <span className="block truncate font-semibold text-input">{getCheckName(check)}</span>
            <span className="block text-small tabular-nums">
              Pagado {formatMoney(roundTo(check.paidAmount - check.refundedAmount, 2))} · Propina{" "}
              {formatMoney(check.tipAmount)}
            </span>
          </span>
          <strong className="text-title tabular-nums">
            {check.balanceDue === null ? "Por confirmar" : formatMoney(check.balanceDue)}
          </strong>
        </button>
      ))}
    </fieldset>
  );
}

function PaymentHistory({
  account: { payments, checks },
  order,
  actions,
  busy,
}: Pick<AccountPanelProps, "order" | "actions" | "busy"> & { account: RestaurantAccount }) {
  const [reversed, setReversed] = useState<AccountPayment>();
  /** The name of the guest who paid: in equal parts the amounts are the same, and only the name tells them apart. */
  const namePayer = ({ checkId }: AccountPayment): string => {
    const check = checks.length > 1 && checks.find(({ id }) => id === checkId);
    return check ? `${getCheckName(check)} · ` : "";
  };
  if (payments.length === 0) return null;
  return (
    <FoldedSection title="Pagos y reversiones">
      <ul className="flex flex-col gap-3">
        {payments.map((payment) => (
          <li key={payment.id} className="flex items-center gap-3">
            <p className="min-w-0 flex-1 tabular-nums">
              <span className="block font-semibold">
                {formatMoney(payment.amount)} · {describeMeans(payment)}
              </span>
              <span className="text-muted text-small">
                {namePayer(payment) + getPaymentStatusLabel(payment.status)}
                {payment.refundedAmount > 0 && ` · Reversado ${formatMoney(payment.refundedAmount)}`}
              </span>
            </p>
            <QuorviSecondaryButton
              disabled={busy || getRemainingAmount(payment) === 0}
              onClick={() => setReversed(payment)}
            >
              Reversar
            </QuorviSecondaryButton>
          </li>
        ))}
      </ul>
      {reversed && (
        <ReversalDialog
          payment={reversed}
          busy={busy}
          onReverse={(reversal) => actions.onAccountReverse(order, reversal)}
          onClose={() => setReversed(undefined)}
        />
      )}
    </FoldedSection>
  );
}

const describeMeans = ({ breakdown }: AccountPayment): string =>
  breakdown.map(({ method }) => getAccountMethodLabel(method)).join(" + ") || "Medio no informado";

function FiscalNote({ documentMode, ready }: AccountFiscal) {
  if (ready && documentMode !== "disabled") {
    return <p className="text-muted">El cobro quedará pendiente de emisión por el proveedor fiscal configurado.</p>;
  }
  return (
    <p className="text-warn">
      {documentMode === "disabled"
        ? "Documento electrónico no configurado para este restaurante."
        : "La configuración fiscal requiere proveedor, modo de operación y validación del asesor tributario."}
    </p>
  );
}
