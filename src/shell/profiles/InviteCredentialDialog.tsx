import { Lock } from "lucide-react";
import { useQuorviLanguage } from "../../core/preferences/QuorviLanguageProvider";
import { CheckedForm } from "../../ui/controls/CheckedForm";
import { QuorviPrimaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviTextField } from "../../ui/controls/QuorviFields";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { closeInviteCredentialDialog, submitInviteCredential } from "../access/invitedSession";
import { type CredentialStep, useInvite } from "../state/invite";

/** Asks for the chosen profile's PIN or password, and for a new one where the store wants it changed. */
export function InviteCredentialDialog({ isRestaurant }: { isRestaurant: boolean }) {
  const { translate } = useQuorviLanguage();
  const step = useInvite(({ credentialStep }) => credentialStep);
  const isVerifying = useInvite(({ access }) => access.verifying);
  const { profile, isExpired } = step;
  const change = (fields: Partial<CredentialStep>) =>
    useInvite.setState(({ credentialStep }) => ({ credentialStep: { ...credentialStep, ...fields } }));
  const isPassword = profile?.securityMode === "password";
  const label = isPassword ? translate("Contraseña", "Password") : "PIN";
  const masked = { type: "password", required: true, autoComplete: "off" } as const;
  const title = isExpired
    ? translate("Cambiar clave vencida", "Change expired credential")
    : isRestaurant
      ? translate("Entrar con este acceso", "Use this access profile")
      : translate("Entrar al perfil", "Open profile");

  return (
    <QuorviModal
      isOpen={profile !== null}
      onClose={isVerifying ? undefined : closeInviteCredentialDialog}
      title={title}
      maxWidth="sm:max-w-sm"
    >
      <CheckedForm onSubmit={submitInviteCredential} className="flex flex-col gap-4">
        <div className="flex items-center gap-3">
          <Lock size={21} aria-hidden className="shrink-0 text-muted" />
          <div className="min-w-0">
            <p className="font-semibold">
              {profile?.name ||
                (isRestaurant ? translate("Acceso del equipo", "Team access") : translate("Perfil", "Profile"))}
            </p>
            <p className="text-muted text-small">
              {translate(
                "Ingresa la clave asignada. Quorvi la valida de forma segura.",
                "Enter the assigned credential. Quorvi validates it securely.",
              )}
            </p>
          </div>
        </div>
        <QuorviTextField
          {...masked}
          autoFocus
          label={label}
          inputMode={isPassword ? "text" : "numeric"}
          value={step.credential}
          onChange={({ target }) => change({ credential: target.value })}
        />
        {isExpired && (
          <>
            <p className="text-muted">
              {isRestaurant
                ? translate(
                    "La política del restaurante pide cambiar esta clave antes de entrar.",
                    "The restaurant policy requires you to change this credential before continuing.",
                  )
                : translate(
                    "La política del negocio pide cambiar esta clave antes de entrar.",
                    "The business policy requires you to change this credential before continuing.",
                  )}
            </p>
            <QuorviTextField
              {...masked}
              label={translate("Nueva clave", "New credential")}
              value={step.newCredential}
              onChange={({ target }) => change({ newCredential: target.value })}
            />
            <QuorviTextField
              {...masked}
              label={translate("Confirmar nueva clave", "Confirm new credential")}
              value={step.newCredentialConfirm}
              onChange={({ target }) => change({ newCredentialConfirm: target.value })}
            />
          </>
        )}
        {step.error && (
          <p role="alert" className="rounded-control bg-bad-ground px-3 py-2 text-bad">
            {step.error}
          </p>
        )}
        <QuorviPrimaryButton type="submit" loading={isVerifying}>
          {isExpired ? translate("Cambiar y entrar", "Change and continue") : translate("Entrar", "Continue")}
        </QuorviPrimaryButton>
      </CheckedForm>
    </QuorviModal>
  );
}
