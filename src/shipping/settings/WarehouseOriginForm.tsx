/*
 * Shows the warehouse address and its municipality as two fields, without keeping any state of its
 * own. Values come in from the parent, and each edit goes back through change as a patch with only
 * the affected fields.
 */
import { QuorviTextField } from "../../ui/controls/QuorviFields";
import type { TypedPlace } from "../places/MunicipalityField";
import { useMunicipalities } from "../places/useMunicipalities";
import { WarehouseCityField } from "../places/WarehouseCityField";
import type { WarehouseValues } from "./shippingSettings";

interface WarehouseOriginFormProps {
  values: WarehouseValues;
  change: (patch: Partial<WarehouseValues>) => void;
}

/** Edits the place from which the store sends its parcels. Carriers give no price without it. */
export function WarehouseOriginForm({ values, change }: WarehouseOriginFormProps) {
  const list = useMunicipalities();
  // Renames the settings to the names that the city field works with; keepPlace does the reverse.
  const place = {
    city: values.shippingOriginCity,
    department: values.shippingOriginDepartment,
    code: values.shippingOriginCode,
    label: values.shippingOriginLabel,
  };
  // The four parts change in one patch, so that the code of a previous city doesn't stay beside a
  // new one. Carriers go by the code.
  const keepPlace = ({ city, department, code, label }: TypedPlace) =>
    change({
      shippingOriginCity: city,
      shippingOriginDepartment: department,
      shippingOriginCode: code,
      shippingOriginLabel: label,
    });
  return (
    <>
      <QuorviTextField
        id="warehouse-address"
        label="Direccion completa de bodega"
        placeholder="Calle, numero, barrio, referencia"
        maxLength={180}
        value={values.shippingOriginAddress}
        onChange={({ target }) => change({ shippingOriginAddress: target.value })}
      />
      <WarehouseCityField
        label="Ciudad/departamento origen"
        placeholder="Escribe ciudad o departamento"
        missingCodeHint="Elige una coincidencia para guardar la ciudad de origen."
        place={place}
        list={list}
        onChange={keepPlace}
      />
    </>
  );
}
