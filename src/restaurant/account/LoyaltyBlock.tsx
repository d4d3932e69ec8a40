/*
 * Links a check to a customer and turns that customer's points into a discount on it. The check
 * decides what is shown: without a customerId there is a choice of customers, with one there are
 * the points, and once points are applied only their return is offered. Linking, redeeming and
 * returning go out through callbacks, and the view moves on when a changed check comes back in.
 * The points available aren't part of the check, so they are read separately for the linked
 * customer.
 */
import { RefreshCw, UserPlus } from "lucide-react";
import { useEffect, useEffectEvent, useMemo, useState } from "react";
import { formatMoney } from "../../core/rules/money";
import { countParts } from "../../core/rules/rounding";
import { firstText, toText } from "../../core/rules/text";
import { NewDinerDialog } from "../../customers/customerEdit/NewDinerDialog";
import type { DinerShell } from "../../customers/customerEdit/registerDiner";
import { hasRegisteredValue, isGeneralCustomer } from "../../customers/customerList";
import type { CustomerRecord } from "../../customers/customerRecord";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviNumberField } from "../../ui/controls/QuorviNumberField";
import { QuorviSelect } from "../../ui/controls/QuorviSelect";
import { QuorviCheckbox } from "../../ui/controls/QuorviToggles";
import { getMaxRedeemableLoyaltyPoints, type RestaurantLoyaltySettings } from "../loyalty/restaurantLoyaltyDomain";
import type { RestaurantOrder } from "../orders/restaurantOrder";
import type { AccountActions, LoyaltyAccount } from "./accountActionTypes";
import { getTipBase } from "./accountAmounts";
import { findLikelyDiner } from "./likelyDiner";
import { type AccountCheck, hasActivePayments } from "./restaurantAccount";

/**
 * Taken from the redeem action itself, so the three callbacks that change the check share its
 * result type and follow it when it changes.
 */
type Change = Awaited<ReturnType<AccountActions["onLoyaltyRedeem"]>>;

/**
 * The list of customers is left out because the block already has it and adds it when the
 * registration dialog opens.
 */
export type DinerRegistration = Omit<DinerShell, "activeCustomers">;

interface LoyaltyBlockProps {
  order: Pick<RestaurantOrder, "customerName" | "customerPhone">;
  check: AccountCheck;
  customers: readonly CustomerRecord[];
  registration: DinerRegistration;
  settings: RestaurantLoyaltySettings;
  busy: boolean;
  onRead: AccountActions["onLoyaltyGetAccount"];
  /**
   * Also undoes a link: an empty customerId with consentAccepted false detaches the customer.
   */
  onLink: (link: { customerId: string; consentAccepted: boolean }) => Promise<Change>;
  onRedeem: (points: number) => Promise<Change>;
  onCancelRedemption: () => Promise<Change>;
}

/** Whose points a check earns, and how many of them pay a part of it. */
export function LoyaltyBlock({ order, check, customers, registration, busy, onRead, ...props }: LoyaltyBlockProps) {
  const { customerId } = check;
  // The last account that was read, which may still be that of a customer linked before. It is
  // compared with the check before use.
  const [known, setKnown] = useState<LoyaltyAccount>();
  const [isReading, setIsReading] = useState(false);
  // An empty answer clears what was known, so old points don't stay on the screen. The finally
  // makes the controls usable again even when reading fails.
  const read = async (id: string) => {
    setIsReading(true);
    try {
      const answer = await onRead(id);
      setKnown(answer ? answer.account : undefined);
    } finally {
      setIsReading(false);
    }
  };
  // Gives the effect the latest onRead without making it a dependency. Otherwise a new callback
  // from the parent could start another reading at each render. The effect itself runs for a new
  // customerId only; the refresh button reads again for the same one.
  const readOwn = useEffectEvent(read);
  useEffect(() => {
    if (customerId) void readOwn(customerId);
  }, [customerId]);

  const customer = customers.find(({ id }) => id === customerId);
  // Guards against an answer for another customer, such as a slow one that arrives after the link
  // has changed. Until the ids match the account counts as unknown, and no points can be applied.
  const account = known?.customerId === customerId ? known : undefined;
  const isBusy = busy || isReading;
  return (
    <section data-quorvi-loyalty-check="true" className="flex flex-col gap-3 rounded-card border border-line p-4">
      <div className="flex items-start gap-3">
        <div className="min-w-0 flex-1">
          <h3 className="font-semibold text-input">Fidelización</h3>
          <p className="text-muted">Vincula esta cuenta a un comensal de Quorvi. La propina no suma puntos.</p>
        </div>
        {customer && (
          <QuorviSecondaryButton
            icon={RefreshCw}
            aria-label="Actualizar puntos"
            title="Actualizar puntos"
            disabled={isReading}
            onClick={() => read(customerId)}
            className="px-3"
          />
        )}
      </div>
      {customerId ? (
        <>
          <dl className="grid grid-cols-2 gap-3">
            <div>
              <dt className="text-muted text-small">Comensal vinculado</dt>
              <dd className="font-semibold">{firstText(customer?.name) || "Comensal registrado"}</dd>
            </div>
            <div>
              <dt className="text-muted text-small">Disponibles</dt>
              <dd className="font-semibold tabular-nums">
                {isReading ? "…" : (account?.availablePoints.toLocaleString("es-CO") ?? "Actualizar")}
              </dd>
            </div>
          </dl>
          <LinkedPoints {...props} check={check} account={account} busy={isBusy} />
        </>
      ) : (
        <CustomerChoice
          order={order}
          check={check}
          customers={customers}
          registration={registration}
          busy={isBusy}
          onLink={props.onLink}
        />
      )}
    </section>
  );
}

interface LinkedPointsProps
  extends Pick<LoyaltyBlockProps, "check" | "settings" | "busy" | "onLink" | "onRedeem" | "onCancelRedemption"> {
  account: LoyaltyAccount | undefined;
}

/**
 * Offers either the return of applied points or a field for new ones. The typed text lives above
 * that split, so it survives a redemption and is there again after the points are returned.
 */
function LinkedPoints({ check, settings, account, busy, onLink, onRedeem, onCancelRedemption }: LinkedPointsProps) {
  const [typed, setTyped] = useState("");
  // Once the check has active payments, neither returning points nor unlinking is offered.
  // Applying points remains possible, limited by what is left to pay.
  const isBegun = hasActivePayments(check);
  if (check.loyaltyRedemptionPoints > 0) {
    return (
      <div className="flex flex-wrap items-center gap-3">
        <p className="min-w-0 flex-1">
          <span className="block font-semibold">{check.loyaltyRedemptionPoints} puntos aplicados</span>
          <span className="text-muted">Descuento: {formatMoney(check.loyaltyDiscountAmount)}</span>
        </p>
        <QuorviSecondaryButton disabled={busy || isBegun} onClick={onCancelRedemption}>
          Devolver puntos
        </QuorviSecondaryButton>
      </div>
    );
  }
  const { minimumRedemptionPoints: least } = settings;
  // Two limits apply, and the smaller one wins: what the account, the check without its tip and
  // the settings allow, and what the balance due can still take. If 500 points are accepted at 50
  // each but only 12,000 is due, 240 points cover it and the maximum is 240. A missing balance
  // counts as 0. When the maximum falls below the least number of points, no entry enables the
  // button.
  const accepted = getMaxRedeemableLoyaltyPoints(account?.availablePoints, getTipBase(check), settings);
  // A part of the check may be paid already.
  const most = Math.min(accepted, Math.floor(countParts(check.balanceDue ?? 0, settings.pointValue)));
  // Only whole points count: "12.7" becomes 12, while an empty, unreadable or negative entry
  // becomes 0.
  const points = Math.max(0, Math.floor(Number(typed) || 0));
  return (
    <>
      <div className="flex items-end gap-2">
        <div className="min-w-0 flex-1">
          <QuorviNumberField
            label={`Puntos a redimir · máximo ${most.toLocaleString("es-CO")}`}
            value={typed}
            onChange={({ target }) => setTyped(toText(target.value))}
          />
        </div>
        <QuorviSecondaryButton
          disabled={busy || !account || points < least || points > most}
          onClick={() => onRedeem(points)}
        >
          Aplicar puntos
        </QuorviSecondaryButton>
      </div>
      <div className="flex flex-wrap items-center justify-between gap-x-4">
        <p className="text-muted text-small">
          {points > 0 && points <= most
            ? `Descuento: ${formatMoney(points * settings.pointValue)}`
            : `Se redimen desde ${least.toLocaleString("es-CO")} puntos.`}
        </p>
        {!isBegun && (
          <button
            type="button"
            disabled={busy}
            onClick={() => onLink({ customerId: "", consentAccepted: false })}
            className="min-h-11 underline disabled:text-muted"
          >
            Desvincular esta cuenta
          </button>
        )}
      </div>
    </>
  );
}

/**
 * Ignores capitals and accents, so "Ángela" and "angela" sort as equals. Made once, since creating
 * a collator costs far more than comparing with it.
 */
const nameOrder = new Intl.Collator("es", { sensitivity: "base" });

type CustomerChoiceProps = Pick<
  LoyaltyBlockProps,
  "order" | "check" | "customers" | "registration" | "busy" | "onLink"
>;

/** Takes little room until a customer is chosen, since most guests collect no points. */
function CustomerChoice({ order, check, customers, registration, busy, onLink }: CustomerChoiceProps) {
  // The guess is made once, when this part appears, and later changes to the list don't overwrite
  // a choice. It only fills in the selection; linking still takes the consent and the button.
  // After a link is undone this part is mounted anew and guesses again.
  const [customerId, setCustomerId] = useState(() => findLikelyDiner(customers, order, check));
  const [consentAccepted, setConsentAccepted] = useState(false);
  const [isRegistering, setIsRegistering] = useState(false);
  // Consent belongs to one person, so each choice clears it. Setting the id alone would let a tick
  // given for one customer go out with another.
  const choose = (id: string) => {
    setCustomerId(id);
    setConsentAccepted(false);
  };
  // Leaves out records without an id, which couldn't be linked, and the general customer, who
  // stands for no one in particular. The phone tells customers of the same name apart.
  const offered = useMemo(
    () =>
      customers
        .filter((customer) => customer.id && !isGeneralCustomer(customer))
        .toSorted((one, other) => nameOrder.compare(toText(one.name), toText(other.name)))
        .map(({ id, name, phone }) => ({
          value: id,
          label: hasRegisteredValue(phone) ? `${name} · ${phone}` : toText(name),
        })),
    [customers],
  );
  return (
    <>
      <div className="flex gap-2">
        <div className="min-w-0 flex-1">
          <QuorviSelect
            ariaLabel="Comensal registrado"
            modalTitle="Comensal registrado"
            modalZIndex="z-310"
            placeholder="Selecciona un comensal"
            value={customerId}
            onChange={choose}
            options={offered}
          />
        </div>
        <QuorviSecondaryButton
          icon={UserPlus}
          aria-label="Nuevo comensal"
          title="Nuevo comensal"
          onClick={() => setIsRegistering(true)}
          className="w-11 px-0"
        />
      </div>
      {isRegistering && (
        <NewDinerDialog
          shell={{ ...registration, activeCustomers: customers }}
          zIndex="z-310"
          backLayerPriority={960}
          onClose={() => setIsRegistering(false)}
          onRegistered={({ id }) => {
            // Goes through choose so that a consent ticked before the registration doesn't carry
            // over to the new customer.
            choose(id);
            setIsRegistering(false);
          }}
        />
      )}
      {customerId && (
        <>
          <QuorviCheckbox
            label="Consentimiento para vincular esta cuenta"
            description="El comensal acepta asociarla al programa de puntos del restaurante."
            checked={consentAccepted}
            onChange={({ target }) => setConsentAccepted(target.checked)}
          />
          <QuorviSecondaryButton
            disabled={busy || !consentAccepted}
            onClick={() => onLink({ customerId, consentAccepted })}
          >
            Vincular comensal
          </QuorviSecondaryButton>
        </>
      )}
    </>
  );
}
