/*
 * Shows the waiting requests in one window, discounts first and then the other authorizations,
 * each as a card with the answers that this person may give. A row works out from the request, the
 * record it is about and the person's rights whether approving is possible, and why not if it
 * isn't. Answers go to `decisions`, and typed PINs are kept by the caller, so the rows hold no
 * state of their own. `RequestCard` and `Answers` are the common frame of both kinds of row.
 */
import type { ReactNode } from "react";
import { formatMoney, formatPercent } from "../../core/rules/money";
import { isVoid } from "../../core/rules/orderState";
import { toNumber } from "../../core/rules/recordAmounts";
import type { StoreRow } from "../../core/rules/storeRow";
import { firstText } from "../../core/rules/text";
import type { AuthorizationLog } from "../../customers/authorizations/authorizationLog";
import { type DiscountRequest, getRequestedSubtotal } from "../../pos/cart/discounts/discountRequest";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviStatusBadge } from "../../ui/controls/QuorviStatusBadge";
import { EmptyPlace } from "../../ui/EmptyPlace";
import { useIsSettled } from "../../ui/useIsSettled";
import { AdminWindow } from "../AdminWindow";
import type { AdminWindowProps } from "../adminSections";
import { CredentialField } from "../team/CredentialField";
import { getPendingApprovalKey, getRequestTime, type PendingRequests } from "./approvalLists";
import type { createDecisions } from "./decisions";
import { Fact, Facts, RequestDetails } from "./RequestDetails";
import { getPlannedWithdrawal, hasSubject, isAboutCredit } from "./requestSubject";
import { formatRequestTime, getAuthorizationTypeLabel, getRequestedMode } from "./requestTexts";
import type { KnownSubjects, RequestSubject } from "./useRequestSubjects";

interface PendingApprovalsProps extends AdminWindowProps {
  requests: PendingRequests;
  /** The records that the requests are about. */
  known: KnownSubjects;
  /**
   * The rows only call these functions and write no answer themselves.
   */
  decisions: ReturnType<typeof createDecisions>;
  /**
   * Without this right a discount is still listed, but has no buttons.
   */
  mayDecideDiscounts: boolean;
  /**
   * Matters for PIN resets alone; other authorizations can be answered without it.
   */
  mayManageProfiles: boolean;
  /**
   * Returns the current name of the person who asks, whatever name the request contains, and why their PIN can't be
   * changed here. The reason is empty when it can.
   */
  describeRequester: (profileId: string) => { name: string; pinRefusal: string };
  /** The new PINs that are being typed, by the request's id. */
  credentials: Readonly<Record<string, string>>;
  /**
   * Also called with an empty text after an approval, to clear the PIN.
   */
  onCredentialChange: (requestId: string, credential: string) => void;
  /**
   * Opens the store credit in the page of orders, where it can be changed and voided. Missing for people without that
   * page.
   */
  onOpenCreditOrder?: (credit: StoreRow) => void;
}

/** "Back" closes this window before those below it, which may contain typed text. */
const ABOVE_OTHER_WINDOWS = 1_100;

/** Lists the requests of the team that wait for an answer. */
export function PendingApprovals({ requests, known, restaurantMode, onClose, ...props }: PendingApprovalsProps) {
  const { discounts, authorizations } = requests;
  const count = discounts.length + authorizations.length;
  const title = restaurantMode ? "Autorizaciones operativas" : "Autorizaciones administrativas";
  // The key covers both the requests and the version of their records. Until it has settled, the
  // list takes no pointer input, so that a press isn't made on a row that is just changing.
  const isSettled = useIsSettled(`${getPendingApprovalKey(requests)} ${known.version}`);
  return (
    <AdminWindow
      id="authorizations"
      title={`${title} (${count})`}
      onClose={onClose}
      backLayerPriority={ABOVE_OTHER_WINDOWS}
    >
      <p className="text-muted">
        {restaurantMode
          ? "Aquí llegan descuentos, cambios de PIN, diferencias de caja y decisiones sobre cobros que deben quedar registradas por transparencia."
          : "Aquí llegan descuentos, cambio de PIN, bases de caja diferentes y decisiones que deben quedar registradas por transparencia."}
      </p>
      {count === 0 && <EmptyPlace text="Sin autorizaciones pendientes." />}
      <ul className={`flex flex-col gap-3 empty:hidden ${isSettled ? "" : "pointer-events-none"}`}>
        {discounts.map((request) => (
          <DiscountRow key={request.id} request={request} restaurantMode={restaurantMode} {...props} />
        ))}
        {authorizations.map((request) => (
          <AuthorizationRow
            key={request.id}
            request={request}
            subject={known.subjects.get(request.id)}
            restaurantMode={restaurantMode}
            {...props}
          />
        ))}
      </ul>
    </AdminWindow>
  );
}

/**
 * What is left after the list has used its own props. The rest is handed to each row as it came,
 * so a new prop for the rows needs no change in between.
 */
type RowProps<Request> = Omit<PendingApprovalsProps, "requests" | "known" | "onClose"> & { request: Request };

function DiscountRow({ request, restaurantMode, mayDecideDiscounts, decisions, ...props }: RowProps<DiscountRequest>) {
  // The one number behind the badge, the label of the button and the decision, so what is approved
  // is the percentage that the person read.
  const percent = toNumber(request.requestedDiscount);
  // The percentage goes along with a rejection too.
  const decide = (decision: "approved" | "rejected") => decisions.decideDiscountRequest(request, decision, percent);
  return (
    <RequestCard
      title="Descuento solicitado"
      requester={
        props.describeRequester(request.cashierId).name || request.cashierName || (restaurantMode ? "Caja" : "Cajero")
      }
      request={request}
      badge={formatPercent(percent)}
    >
      <Facts>
        <Fact label={restaurantMode ? "Comensal" : "Cliente"}>
          {request.customerName || (restaurantMode ? "Comensal general" : "Cliente final")}
        </Fact>
        <Fact label={restaurantMode ? "Cuenta" : "Venta"}>{formatMoney(getRequestedSubtotal(request))}</Fact>
      </Facts>
      {mayDecideDiscounts && (
        <Answers
          mainLabel={`Aprobar ${formatPercent(percent)}`}
          onMain={() => decide("approved")}
          onReject={() => decide("rejected")}
        />
      )}
    </RequestCard>
  );
}

interface AuthorizationRowProps extends RowProps<AuthorizationLog> {
  /** The record that the request is about. Undefined while it is being read, and for requests without a record. */
  subject: RequestSubject | undefined;
}

/**
 * Works out the state of one request before drawing it. There are three outcomes for the main
 * button: it opens the order of a credit that isn't void, it approves, or it is absent because
 * there is a refusal. Rejecting stays possible in all three, as long as the person may answer at
 * all.
 */
function AuthorizationRow({ request, subject, restaurantMode, decisions, ...props }: AuthorizationRowProps) {
  const isPinReset = request.type === "pin_reset";
  // Only a PIN reset needs the right to manage profiles. Without it the card is shown with neither
  // the PIN field nor buttons.
  const mayAnswer = !isPinReset || props.mayManageProfiles;
  const { name, pinRefusal } = props.describeRequester(request.profileId);
  // A request that has a record counts as being read until the record's entry arrives. One without
  // a record never waits.
  const isReading = hasSubject(request) && !subject;
  // Any text here blocks approval and is shown as the reason. A PIN reset has its own reason,
  // empty when the PIN can be changed. For other requests "Consultando…" blocks approval while the
  // record is read, so nobody approves what they haven't seen; afterwards the record's own reason
  // counts, if it has one.
  const refusal = isPinReset ? pinRefusal : isReading ? "Consultando…" : subject?.refusal;
  // Either the credit's record or a falsy value, when the request is about something else or the
  // record isn't there.
  const credit = isAboutCredit(request) && subject?.record;
  // A void credit, or a person without the page of orders, falls back to the usual approval. When
  // the order can be opened, that takes the place of approving even if there is a refusal.
  const openCredit = credit && !isVoid(credit) ? props.onOpenCreditOrder : undefined;
  const mode = getRequestedMode(request, props.settings.profileSecurityMode);
  // A request that nobody has typed for has no entry, and the field needs a text to start from.
  const text = props.credentials[request.id] ?? "";
  // Zero while approval is blocked, which hides both the notice about the withdrawal and the
  // button to approve without it.
  const withdrawal = refusal ? 0 : getPlannedWithdrawal(request, subject?.record);
  // The flag is true only from "Aprobar sin retiro", which is offered when a withdrawal above zero
  // is planned. The main button leaves it false, so the withdrawal in the notice is part of that
  // approval.
  const approve = async (isDifferenceNoted = false) => {
    // Hands over the record as this row displayed it, together with the typed PIN and its mode, so
    // the decision knows what the person had in view.
    const view = { shown: subject?.record, credential: { text, mode }, isDifferenceNoted };
    // The typed PIN is cleared only after the decision reports success. After a failure it stays
    // in the field for another try.
    if (await decisions.decideAuthorization(request, "approved", view)) props.onCredentialChange(request.id, "");
  };
  return (
    <RequestCard
      title={getAuthorizationTypeLabel(request.type, restaurantMode)}
      requester={firstText(name, request.profileName, request.cashierName) || (restaurantMode ? "Caja" : "Perfil")}
      request={request}
      badge="Pendiente"
    >
      {request.description && <p className="wrap-break-word">{request.description}</p>}
      {!isReading && <RequestDetails request={request} subject={subject?.record} restaurantMode={restaurantMode} />}
      {isPinReset && mayAnswer && !refusal && (
        <CredentialField
          mode={mode}
          value={text}
          onChange={(credential) => props.onCredentialChange(request.id, credential)}
        />
      )}
      {withdrawal > 0 && (
        <p className="text-small text-warn">
          {`Se registrará un retiro de ganancias de ${formatMoney(withdrawal)}. Si sigue siendo del negocio o ya está anotado en Finanzas, aprueba sin retiro.`}
        </p>
      )}
      {mayAnswer && refusal && <p className="text-muted text-small">{refusal}</p>}
      {mayAnswer && (
        <Answers
          mainLabel={openCredit ? "Abrir pedido" : "Aprobar"}
          onMain={openCredit ? () => credit && openCredit(credit) : refusal ? undefined : () => approve()}
          onApproveAlone={withdrawal > 0 ? () => approve(true) : undefined}
          onReject={() => decisions.decideAuthorization(request, "rejected")}
        />
      )}
    </RequestCard>
  );
}

interface RequestCardProps {
  title: string;
  requester: string;
  /**
   * Just the two dates, which lets discounts and authorizations share the card.
   */
  request: Pick<AuthorizationLog, "date" | "requestedAt">;
  badge: string;
  children: ReactNode;
}

/**
 * The label of the list item joins title and requester, which tells apart several requests of the
 * same type for screen readers.
 */
function RequestCard({ title, requester, request, badge, children }: RequestCardProps) {
  return (
    <li
      aria-label={`${title}: ${requester}`}
      className="flex flex-col gap-3 rounded-card border border-line bg-surface p-4"
    >
      <div className="flex items-start justify-between gap-3">
        <div className="min-w-0">
          <h3 className="font-semibold">{title}</h3>
          <p className="wrap-break-word text-muted text-small">
            {`${requester} · ${formatRequestTime(getRequestTime(request))}`}
          </p>
        </div>
        <QuorviStatusBadge tone="warning" label={badge} className="shrink-0 tabular-nums" />
      </div>
      {children}
    </li>
  );
}

interface AnswersProps {
  /** The label of the button that approves the request, or leads to where it can be fulfilled. */
  mainLabel: string;
  /** Missing when the action isn't possible on this device. */
  onMain?: () => unknown;
  /** Approves without the withdrawal that an approval would record. Missing where none would be recorded. */
  onApproveAlone?: (() => unknown) | undefined;
  /**
   * Required, unlike the others: whoever sees the buttons can reject, even when approving isn't
   * possible.
   */
  onReject: () => unknown;
}

/**
 * A button exists only if its handler does, so callers hide one by leaving the handler undefined
 * instead of passing a separate flag.
 */
function Answers({ mainLabel, onMain, onApproveAlone, onReject }: AnswersProps) {
  return (
    <div className="flex flex-wrap gap-2">
      {onMain && (
        <QuorviPrimaryButton onClick={onMain} className="flex-auto sm:flex-none">
          {mainLabel}
        </QuorviPrimaryButton>
      )}
      {onApproveAlone && (
        <QuorviSecondaryButton onClick={onApproveAlone} className="flex-auto sm:flex-none">
          Aprobar sin retiro
        </QuorviSecondaryButton>
      )}
      <QuorviSecondaryButton onClick={onReject} className="flex-auto sm:flex-none">
        Rechazar
      </QuorviSecondaryButton>
    </div>
  );
}
