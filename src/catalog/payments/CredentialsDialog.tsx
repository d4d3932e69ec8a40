/*
 * Collects a gateway's credentials and sends them through the connect call of the payments client.
 * The fields come from the provider's credentialFields, so a gateway with other keys needs no
 * change here. The typed values stay in this component's state until they are submitted. Success
 * closes the form, while a refusal leaves it open with the input intact, so that it can be
 * corrected.
 */
import { useState } from "react";
import { LabelledField } from "../../ui/controls/LabelledField";
import { QuorviTextField } from "../../ui/controls/QuorviFields";
import { QuorviSelect } from "../../ui/controls/QuorviSelect";
import { FormDialog } from "../../ui/modal/FormDialog";
import type { CatalogPaymentProvider } from "./paymentProviders";
import type { PaymentSettings } from "./usePaymentSettings";

interface CredentialsDialogProps {
  provider: CatalogPaymentProvider;
  payments: PaymentSettings;
  onClose: () => void;
}

const environments = [
  { value: "sandbox", label: "Pruebas / sandbox" },
  { value: "production", label: "Produccion" },
];

/** The form for a gateway's credentials. They are sent to the cloud, and never stored on the device. */
export function CredentialsDialog({ provider, payments, onClose }: CredentialsDialogProps) {
  const { id, label, credentialFields } = provider;
  const { run, client, place, canManage, busyKey, error } = payments;
  const [environment, setEnvironment] = useState("sandbox");
  // Keyed by the field's key, such as publicKey. A field that was never typed in shows as empty
  // but has no entry, so its key is absent from the request.
  const [credentials, setCredentials] = useState<Record<string, string>>({});
  // Only a failure of this form is shown, and no earlier one.
  const [isRefused, setRefused] = useState(false);
  // GatewayDialog compares busyKey with this same text for its own connect button, so the two must
  // change together or that button stops showing progress.
  const operation = `connect-${id}`;
  const connect = async () => {
    const request = { ...place, provider: id, environment, credentials };
    // A truthy result of run counts as success. The text of a failure isn't returned here but read
    // from the shared error.
    if (await run(operation, () => client.connect(request), "Pasarela conectada.")) onClose();
    else setRefused(true);
  };
  return (
    <FormDialog
      onClose={onClose}
      onSubmit={connect}
      title={`Conectar ${label}`}
      submitLabel="Guardar y probar"
      canSubmit={canManage && busyKey === ""}
      isSaving={busyKey === operation}
      fault={isRefused ? error : ""}
      closeOnBackdrop={false}
      backLayerId="catalog-payments:provider-credentials"
      backLayerLabel="Credenciales de pasarela"
      backLayerPriority={1_100}
    >
      <LabelledField label="Entorno">
        <QuorviSelect
          ariaLabel="Entorno"
          modalTitle="Entorno de la pasarela"
          backLayerId="catalog-payments:provider-environment"
          value={environment}
          options={environments}
          onChange={setEnvironment}
        />
      </LabelledField>
      {credentialFields.map(({ key, label: name }) => (
        <QuorviTextField
          key={key}
          label={name}
          type="password"
          autoComplete="new-password"
          spellCheck={false}
          value={credentials[key] ?? ""}
          onChange={({ target }) => setCredentials({ ...credentials, [key]: target.value })}
        />
      ))}
    </FormDialog>
  );
}
