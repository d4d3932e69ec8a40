import { useState } from "react";
import { toFields } from "../../core/rules/cloudValues";
import { describeMissingService } from "../../core/rules/outsideServices";
import { isServiceConnected } from "../../core/settings/connectedServices";
import { CheckedForm } from "../../ui/controls/CheckedForm";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviTextField } from "../../ui/controls/QuorviFields";
import { QuorviModal } from "../../ui/modal/QuorviModal";

interface ConnectAccountModalProps extends AccountFormProps {
  mayConnect: boolean;
}

const WINDOW = {
  title: "Conecta 99Envios con Quorvi",
  maxWidth: "sm:max-w-md",
  backLayerId: "shipping:connect-account",
};

/** Asks for the store's own account at 99Envios. Who can't connect it is told so before typing a password. */
export function ConnectAccountModal({ mayConnect, ...props }: ConnectAccountModalProps) {
  const isServed = isServiceConnected("carriers");
  if (mayConnect && isServed) return <AccountForm {...props} />;
  const { isOpen, onClose } = props;
  return (
    <QuorviModal isOpen={isOpen} onClose={onClose} {...WINDOW}>
      <div className="grid gap-4">
        <p>
          {isServed ? "Pide a un administrador que conecte la cuenta de 99Envios." : describeMissingService("carriers")}
        </p>
        <p className="text-muted">Mientras tanto puedes escribir el valor del envío en el carrito.</p>
        <QuorviPrimaryButton onClick={onClose}>Entendido</QuorviPrimaryButton>
      </div>
    </QuorviModal>
  );
}

interface AccountFormProps {
  isOpen: boolean;
  /** Also for whoever wants to do it later. */
  onClose: () => void;
  /** It rejects with why the account couldn't be connected. */
  onConnectAccount: (email: string, password: string) => Promise<unknown>;
  /** Left out where there is no site to create one on. */
  onCreateAccount?: () => void;
}

/**
 * It stays mounted while it is closed: whoever creates an account first, or looks something up, finds what they had typed.
 */
function AccountForm({ isOpen, onClose, onConnectAccount, onCreateAccount }: AccountFormProps) {
  const [email, setEmail] = useState("");
  const [password, setPassword] = useState("");
  const [fault, setFault] = useState("");
  const [isConnecting, setIsConnecting] = useState(false);

  async function connect(): Promise<void> {
    setFault("");
    setIsConnecting(true);
    try {
      await onConnectAccount(email, password);
      setPassword("");
    } catch (error) {
      setFault(describeConnectionFault(error));
    } finally {
      setIsConnecting(false);
    }
  }

  return (
    <QuorviModal isOpen={isOpen} onClose={onClose} {...WINDOW}>
      <CheckedForm onSubmit={connect} className="grid gap-4">
        <QuorviTextField
          label="Correo de 99Envios"
          type="email"
          autoComplete="username"
          placeholder="envios@tuempresa.com"
          required
          disabled={isConnecting}
          value={email}
          onChange={(event) => setEmail(event.target.value)}
        />
        <QuorviTextField
          label="Contraseña"
          type="password"
          autoComplete="current-password"
          placeholder="Contraseña"
          required
          disabled={isConnecting}
          value={password}
          onChange={(event) => setPassword(event.target.value)}
        />
        {fault && (
          <p role="alert" className="rounded-control bg-bad-ground px-3 py-2 text-bad">
            {fault}
          </p>
        )}
        <QuorviPrimaryButton type="submit" loading={isConnecting}>
          {isConnecting ? "Conectando..." : "Conectar cuenta"}
        </QuorviPrimaryButton>
      </CheckedForm>
      <div className="mt-2 flex gap-2">
        {onCreateAccount && (
          <QuorviSecondaryButton onClick={onCreateAccount} disabled={isConnecting} className="flex-1">
            Crear cuenta
          </QuorviSecondaryButton>
        )}
        <QuorviSecondaryButton onClick={onClose} disabled={isConnecting} className="flex-1">
          Mas tarde
        </QuorviSecondaryButton>
      </div>
    </QuorviModal>
  );
}

/** With what 99Envios itself answered, by which its support finds the cause. */
function describeConnectionFault(error: unknown): string {
  const { message, details } = toFields(error);
  const { status, providerStatus } = toFields(details);
  const code = Number(status || providerStatus) || 0;
  const text = message ? String(message) : "No se pudo conectar la cuenta de 99Envios.";
  return code ? `${text} Codigo 99Envios: ${code}.` : text;
}
