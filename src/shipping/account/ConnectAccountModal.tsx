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

/**
 * Asks for the store's own account at 99Envios. People who can't connect it are told so before they type a password.
 */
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
  /** Closes the dialog. Also called when the person postpones the connection. */
  onClose: () => void;
  /** Rejects with the reason when the account couldn't be connected. */
  onConnectAccount: (email: string, password: string) => Promise<unknown>;
  /** Missing when there is no site to create an account on. */
  onCreateAccount?: () => void;
}

/**
 * The form of the account. It stays mounted while it is closed, so that people who create an account first, or look
 * something up, find what they had typed.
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

/**
 * Describes why the connection failed. It includes the code of 99Envios' answer, which helps its support to find the
 * cause.
 */
function describeConnectionFault(error: unknown): string {
  const { message, details } = toFields(error);
  const { status, providerStatus } = toFields(details);
  const code = Number(status || providerStatus) || 0;
  const text = message ? String(message) : "No se pudo conectar la cuenta de 99Envios.";
  return code ? `${text} Codigo 99Envios: ${code}.` : text;
}
