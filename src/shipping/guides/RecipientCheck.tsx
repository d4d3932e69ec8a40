import { useMunicipalities } from "../places/useMunicipalities";
import { listRecipientChanges, nameRecipientCity, type ParcelRecipient } from "./parcelRecipient";

interface RecipientCheckProps {
  title?: string;
  /** True among others: a parcel that goes where its sale says takes a single line. */
  isInList?: boolean;
  /** The recipient as the label will name them. */
  label: ParcelRecipient;
  sold: ParcelRecipient;
}

const FIELDS = { name: "Nombre", address: "Dirección", city: "Ciudad" };

/** Shows where a parcel will go before its guide is paid for, and what the sale says where that is something else. */
export function RecipientCheck({ title = "La guía saldrá para", isInList = false, label, sold }: RecipientCheckProps) {
  const { municipalities } = useMunicipalities();
  const describe = (recipient: ParcelRecipient) => ({
    ...recipient,
    city: nameRecipientCity(recipient, municipalities),
  });
  const changes = listRecipientChanges(label, sold, municipalities);
  const [shown, agreed] = [describe(label), describe(sold)];
  if (isInList && changes.length === 0) {
    return (
      <p className="flex min-w-0 gap-2 text-small">
        <span className="max-w-1/2 shrink-0 truncate font-semibold">{shown.name}</span>
        <span className="min-w-0 truncate">{shown.address}</span>
        <span className="ml-auto max-w-1/3 shrink-0 truncate text-muted">{label.city}</span>
      </p>
    );
  }
  return (
    <div className="grid min-w-0 gap-2 rounded-control border border-line p-3 wrap-anywhere">
      <p className="text-muted text-small">{title}</p>
      <div>
        <p className="font-semibold">{shown.name}</p>
        <p>{shown.address}</p>
        <p>{shown.city}</p>
      </div>
      {changes.length > 0 && (
        <div className="rounded-control bg-warn-ground px-3 py-2 text-warn">
          <p className="font-semibold">En la venta dice otra cosa</p>
          {changes.map((field) => (
            <p key={field}>
              {FIELDS[field]}: {agreed[field] || "Sin registrar"}
            </p>
          ))}
        </div>
      )}
    </div>
  );
}
