/*
 * Draws the section where one confirmed pickup office is picked for a quoted parcel. It keeps no
 * state: the list and its status come in through the state prop, the chosen office comes from the
 * quote, and clicks leave through the two callbacks. A clicked row is therefore marked only once
 * the caller passes the choice back as selectedOffice.
 */
import { Check, RefreshCw } from "lucide-react";
import { type Fields, toFields } from "../../core/rules/cloudValues";
import { firstText } from "../../core/rules/text";
import { getOfficePickupStatusMessage, noOffices, type OfficePickupState } from "../quotes/officePickup";
import { PanelNote, PanelSection } from "./PanelParts";

interface OfficePickupProps {
  /**
   * When left out, noOffices takes its place, so the code below can read its status and list
   * without checks.
   */
  state?: OfficePickupState;
  /** The chosen office, as the quote stores it. */
  selectedOffice: unknown;
  /**
   * Disables the reload button and every row at once, so no office can be chosen while the list
   * may still change.
   */
  busy: boolean;
  /**
   * Without it the reload button stays disabled.
   */
  onLoad?: () => void;
  /**
   * Receives the whole office record from the list, not just its id.
   */
  onSelect?: (office: Fields) => void;
}

/** Lists the offices where the buyer can pick up the parcel. */
export function OfficePickup({ state = noOffices, selectedOffice, busy, onLoad, onSelect }: OfficePickupProps) {
  // The stored office is of unknown shape, so it is read as loose fields. Without an officeId it
  // counts as no choice, and neither the green note nor a marked row appears.
  const selected = toFields(selectedOffice);
  // The text for the status wins. The message that came with the state is shown only when the
  // status has no text of its own.
  const message = getOfficePickupStatusMessage(state.status);
  return (
    <PanelSection
      title="Reclamo en oficina"
      action={
        <button
          type="button"
          aria-label="Consultar oficinas habilitadas"
          disabled={busy || !onLoad}
          onClick={onLoad}
          className="grid size-11 place-items-center rounded-control border border-line disabled:text-muted"
        >
          <RefreshCw size={18} aria-hidden className={busy ? "quorvi-busy-spinner" : ""} />
        </button>
      }
    >
      <p className="text-muted text-small">Selecciona un punto confirmado para la transportadora y ciudad cotizadas.</p>
      {Boolean(selected.officeId) && (
        <PanelNote
          tone="success"
          title={
            <span className="flex items-center gap-1.5">
              <Check size={16} aria-hidden />
              {firstText(selected.name, "Oficina seleccionada")}
            </span>
          }
        >
          <p>{firstText(selected.address)}</p>
        </PanelNote>
      )}
      {(message || state.message) && <PanelNote tone="warning">{message || state.message}</PanelNote>}
      <ul className="grid gap-2 sm:grid-cols-2">
        {state.offices.map((office) => (
          <li key={`${firstText(office.carrier)}-${firstText(office.id)}`}>
            <OfficeRow
              office={office}
              isSelected={Boolean(selected.officeId) && selected.officeId === firstText(office.id)}
              busy={busy}
              onSelect={onSelect}
            />
          </li>
        ))}
      </ul>
    </PanelSection>
  );
}

interface OfficeRowProps extends Pick<OfficePickupProps, "busy" | "onSelect"> {
  office: Fields;
  /**
   * Found by strict comparison of the stored officeId with the office's id as text, so the quote
   * must hold the id as text: "12" matches, the number 12 would not.
   */
  isSelected: boolean;
}

function OfficeRow({ office, isSelected, busy, onSelect }: OfficeRowProps) {
  // The row looks like a toggle to screen readers, but clicking the chosen one calls onSelect
  // again and doesn't undo the choice.
  return (
    <button
      type="button"
      disabled={busy}
      aria-pressed={isSelected}
      onClick={() => onSelect?.(office)}
      className={`flex min-h-11 w-full flex-col rounded-control border px-3 py-2 text-left text-small ${isSelected ? "border-chosen bg-chosen text-on-chosen" : "border-line hover:border-ink"}`}
    >
      <span className="font-medium text-body">{firstText(office.name, "Punto habilitado")}</span>
      <span>{firstText(office.address)}</span>
      {Boolean(office.schedule) && <span>{firstText(office.schedule)}</span>}
    </button>
  );
}
