import type { ReactNode } from "react";
import { formatMoney, formatPercent } from "../../core/rules/money";
import type { AuthorizationLog } from "../../customers/authorizations/authorizationLog";
import type { DiscountRequest } from "../../pos/cart/discounts/discountRequest";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviStatusBadge } from "../../ui/controls/QuorviStatusBadge";
import { useIsSettled } from "../../ui/useIsSettled";
import { AdminWindow } from "../AdminWindow";
import type { AdminWindowProps } from "../adminSections";
import { CredentialField } from "../team/CredentialField";
import { getPendingApprovalKey, getRequestTime, type PendingRequests } from "./approvalLists";
import type { createDecisions } from "./decisions";
import { Fact, Facts, RequestDetails } from "./RequestDetails";
import { formatRequestTime, getAuthorizationTypeLabel, getRequestedMode } from "./requestTexts";

interface PendingApprovalsProps extends AdminWindowProps {
  requests: PendingRequests;
  decisions: ReturnType<typeof createDecisions>;
  mayDecideDiscounts: boolean;
  mayManageProfiles: boolean;
  /**
   * Whose PIN an answer would change, whatever name the request gives, and why that can't be done here; empty when it can.
   */
  describePinProfile: (profileId: string) => { name: string; refusal: string };
  /** The new PINs that are being typed, by request. */
  credentials: Readonly<Record<string, string>>;
  onCredentialChange: (requestId: string, credential: string) => void;
}

/** "Back" closes it before the windows that it opened over, and what is typed in them. */
const ABOVE_OTHER_WINDOWS = 1_100;

/** What the team waits for. */
export function PendingApprovals({ requests, restaurantMode, onClose, ...props }: PendingApprovalsProps) {
  const { discounts, authorizations } = requests;
  const count = discounts.length + authorizations.length;
  const title = restaurantMode ? "Autorizaciones operativas" : "Autorizaciones administrativas";
  const isSettled = useIsSettled(getPendingApprovalKey(requests));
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
      {count === 0 && <p className="text-muted">Sin autorizaciones pendientes.</p>}
      <ul className={`flex flex-col gap-3 empty:hidden ${isSettled ? "" : "pointer-events-none"}`}>
        {discounts.map((request) => (
          <DiscountRow key={request.id} request={request} restaurantMode={restaurantMode} {...props} />
        ))}
        {authorizations.map((request) => (
          <AuthorizationRow key={request.id} request={request} restaurantMode={restaurantMode} {...props} />
        ))}
      </ul>
    </AdminWindow>
  );
}

type RowProps<Request> = Omit<PendingApprovalsProps, "requests" | "onClose"> & { request: Request };

function DiscountRow({ request, restaurantMode, mayDecideDiscounts, decisions }: RowProps<DiscountRequest>) {
  const percent = Number(request.requestedDiscount) || 0;
  const decide = (decision: "approved" | "rejected") => decisions.decideDiscountRequest(request, decision, percent);
  return (
    <RequestCard
      title="Descuento solicitado"
      requester={request.cashierName || (restaurantMode ? "Caja" : "Cajero")}
      request={request}
      badge={formatPercent(percent)}
    >
      <Facts>
        <Fact label={restaurantMode ? "Comensal" : "Cliente"}>
          {request.customerName || (restaurantMode ? "Comensal general" : "Cliente final")}
        </Fact>
        <Fact label={restaurantMode ? "Cuenta" : "Venta"}>{formatMoney(request.subtotal)}</Fact>
      </Facts>
      {mayDecideDiscounts && (
        <Answers
          approveLabel={`Aprobar ${formatPercent(percent)}`}
          onApprove={() => decide("approved")}
          onReject={() => decide("rejected")}
        />
      )}
    </RequestCard>
  );
}

function AuthorizationRow({ request, restaurantMode, decisions, ...props }: RowProps<AuthorizationLog>) {
  const isPinReset = request.type === "pin_reset";
  const mayAnswer = !isPinReset || props.mayManageProfiles;
  const { name, refusal } = isPinReset ? props.describePinProfile(request.profileId) : { name: "", refusal: "" };
  const mode = getRequestedMode(request, props.settings.profileSecurityMode);
  const text = props.credentials[request.id] ?? "";
  const cashierName = typeof request.cashierName === "string" ? request.cashierName : "";
  const approve = async () => {
    if (await decisions.decideAuthorization(request, "approved", { text, mode }))
      props.onCredentialChange(request.id, "");
  };
  return (
    <RequestCard
      title={getAuthorizationTypeLabel(request.type, restaurantMode)}
      requester={name || request.profileName || cashierName || (restaurantMode ? "Caja" : "Perfil")}
      request={request}
      badge="Pendiente"
    >
      {request.description && <p className="wrap-break-word">{request.description}</p>}
      <RequestDetails request={request} restaurantMode={restaurantMode} />
      {isPinReset && mayAnswer && !refusal && (
        <CredentialField
          mode={mode}
          value={text}
          onChange={(credential) => props.onCredentialChange(request.id, credential)}
        />
      )}
      {mayAnswer && refusal && <p className="text-muted text-small">{refusal}</p>}
      {mayAnswer && (
        <Answers
          approveLabel="Aprobar"
          onApprove={refusal ? undefined : approve}
          onReject={() => decisions.decideAuthorization(request, "rejected")}
        />
      )}
    </RequestCard>
  );
}

interface RequestCardProps {
  title: string;
  requester: string;
  request: Pick<AuthorizationLog, "date" | "requestedAt">;
  badge: string;
  children: ReactNode;
}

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
  approveLabel: string;
  /** Left out where this device can't. */
  onApprove?: () => unknown;
  onReject: () => unknown;
}

function Answers({ approveLabel, onApprove, onReject }: AnswersProps) {
  return (
    <div className="flex flex-wrap gap-2">
      {onApprove && (
        <QuorviPrimaryButton themed={false} onClick={onApprove} className="flex-auto sm:flex-none">
          {approveLabel}
        </QuorviPrimaryButton>
      )}
      <QuorviSecondaryButton onClick={onReject} className="flex-auto sm:flex-none">
        Rechazar
      </QuorviSecondaryButton>
    </div>
  );
}
