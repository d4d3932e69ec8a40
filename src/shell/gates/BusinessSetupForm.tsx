import { Store } from "lucide-react";
import { useState } from "react";
import { hashCredential } from "../../admin/team/profileCredential";
import { isAuditModeRequested } from "../../core/diagnostics/supportSwitches";
import { useQuorviLanguage } from "../../core/preferences/QuorviLanguageProvider";
import { quorviProductName } from "../../core/rules/codes";
import { getStoreCountryOptions } from "../../core/rules/storeCountry";
import { digitsOnly } from "../../core/rules/text";
import { findStoreWithSameName } from "../../core/settings/storeAddresses";
import { CheckedForm } from "../../ui/controls/CheckedForm";
import { LabelledField } from "../../ui/controls/LabelledField";
import { QuorviPrimaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviTextField } from "../../ui/controls/QuorviFields";
import { QuorviSelect } from "../../ui/controls/QuorviSelect";
import type { ShowNotification } from "../../ui/feedback/notification";
import { showNotification } from "../services/notices";
import { createFirstStore } from "../setup/submitBusinessSetup";
import { emptyBusinessDraft, useBusinessDraft } from "../state/businessDraft";
import { useCollections } from "../state/collections";
import { useSession } from "../state/session";
import { LogoPicker } from "./LogoPicker";

const PIN_LENGTH = 4;
const PIN_FAULT = "Si defines un PIN, debe tener 4 numeros";

/** The first screen of an account without a store. */
export default function BusinessSetupForm() {
  const { language, translate } = useQuorviLanguage();
  const authUser = useSession((session) => session.authUser);
  const { storeName, storeAddress, adminName, pin, countryCode, logo } = useBusinessDraft();
  const change = useBusinessDraft.setState;
  const [isCreating, setIsCreating] = useState(false);

  const findProblem = (): Parameters<ShowNotification> | undefined => {
    if (!authUser || (authUser.isAnonymous && !isAuditModeRequested())) {
      return ["Inicia sesion con Google antes de configurar el negocio.", "error"];
    }
    if (!storeName.trim() || !adminName.trim()) {
      return ["Confirma el nombre del local y del administrador antes de continuar.", "error"];
    }
    if (pin && pin.length !== PIN_LENGTH) return [PIN_FAULT, "error"];
    if (findStoreWithSameName(useCollections.getState().stores, storeName)) {
      return [
        "Ya existe una tienda con ese nombre. Usa uno diferente para evitar conflictos en catalogo y formularios.",
        "error",
      ];
    }
    return logo.isBusy ? ["Espera a que Quorvi termine de preparar el logo.", "warning"] : undefined;
  };

  const submit = async () => {
    if (isCreating) return;
    const problem = findProblem();
    if (problem || !authUser) {
      if (problem) showNotification(...problem);
      return;
    }
    setIsCreating(true);
    try {
      const pinHash = pin ? await hashCredential(pin) : undefined;
      const answers = {
        storeName: storeName.trim(),
        storeAddress: storeAddress.trim(),
        adminName: adminName.trim(),
        countryCode,
        logoBackground: logo.background,
        pinHash,
      };
      await createFirstStore(authUser, answers, logo.dataUrl);
      change(emptyBusinessDraft);
    } catch (error) {
      console.error("Error creando tienda inicial:", error);
      showNotification("No se pudo crear la tienda. Revisa tu conexión a internet e inténtalo de nuevo.", "error", {
        label: "Entendido",
        onClick: () => {},
      });
    } finally {
      setIsCreating(false);
    }
  };

  const optional = translate("(opcional)", "(optional)");
  return (
    <main className="mx-auto grid w-full max-w-lg grow place-items-center p-4">
      <CheckedForm
        tellsFaults
        onSubmit={submit}
        className="flex w-full flex-col gap-4 sm:rounded-sheet sm:border sm:border-line sm:bg-surface sm:p-8"
      >
        <header className="flex flex-col items-center gap-2 text-center">
          <Store size={28} aria-hidden className="text-muted" />
          <h1 className="font-bold text-title">{translate("Configura tu negocio", "Set up your business")}</h1>
          <p className="text-muted">
            {translate(
              "Sube tu logo y configura tu tienda. El PIN puede agregarse después.",
              "Upload your logo and set up your store. You can add the PIN later.",
            )}
          </p>
        </header>
        <LogoPicker logo={logo} onChange={(chosen) => change({ logo: chosen })} disabled={isCreating} />
        <QuorviTextField
          label={translate("Nombre del local *", "Store name *")}
          placeholder={translate(`Ej. ${quorviProductName} Principal`, `Example: Main ${quorviProductName}`)}
          required
          autoComplete="organization"
          value={storeName}
          onChange={({ target }) => change({ storeName: target.value })}
        />
        <LabelledField label={translate("País *", "Country *")}>
          <QuorviSelect
            value={countryCode}
            options={getStoreCountryOptions(language)}
            onChange={(code) => change({ countryCode: code })}
            modalTitle={translate("País de la tienda", "Store country")}
          />
        </LabelledField>
        <QuorviTextField
          label={`${translate("Dirección", "Address")} ${optional}`}
          placeholder={translate("Opcional", "Optional")}
          autoComplete="street-address"
          value={storeAddress}
          onChange={({ target }) => change({ storeAddress: target.value })}
        />
        <QuorviTextField
          label={translate("Nombre del administrador *", "Administrator name *")}
          placeholder={translate("Persona encargada", "Person in charge")}
          required
          autoComplete="name"
          value={adminName}
          onChange={({ target }) => change({ adminName: target.value })}
        />
        <QuorviTextField
          label={`${translate("PIN de seguridad (Admin)", "Security PIN (Admin)")} ${optional}`}
          placeholder={translate("Opcional", "Optional")}
          hint={translate(
            "Si lo omites, deberás asignarlo antes de crear perfiles.",
            "If you skip it, you must set it before creating profiles.",
          )}
          type="password"
          inputMode="numeric"
          autoComplete="off"
          maxLength={PIN_LENGTH}
          fault={pin !== "" && pin.length !== PIN_LENGTH && PIN_FAULT}
          value={pin}
          onChange={({ target }) => change({ pin: digitsOnly(target.value).slice(0, PIN_LENGTH) })}
        />
        <QuorviPrimaryButton type="submit" loading={isCreating}>
          {isCreating ? translate("Guardando...", "Saving...") : translate("Comenzar", "Get started")}
        </QuorviPrimaryButton>
      </CheckedForm>
    </main>
  );
}
