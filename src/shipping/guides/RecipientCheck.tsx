import { useMunicipalities } from "../places/useMunicipalities";
import { listRecipientChanges, nameRecipientCity, type ParcelRecipient } from "./parcelRecipient";

interface RecipientCheckProps {
  title?: string;
  /** The recipient as the label will name them. */
  label: ParcelRecipient;
  sold: ParcelRecipient;
}

const FIELDS = { name: "Nombre", address: "Dirección", city: "Ciudad" };

/** Shows where a parcel will go before its guide is paid for, and what the sale says where that is something else. */
export function RecipientCheck({ title = "La guía saldrá para", label, sold }: RecipientCheckProps) {
  const { municipalities } = useMunicipalities();
  const describe = (recipient: ParcelRecipient) => ({
    ...recipient,
    city: nameRecipientCity(recipient, municipalities),
  });
  const changes = listRecipientChanges(label, sold, municipalities);
  const [shown, agreed] = [describe(label), describe(sold)];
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
