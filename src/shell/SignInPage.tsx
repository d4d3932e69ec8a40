/*
 * Starts the Google sign-in and shows the person why an attempt failed. Nothing here handles
 * success: `Application` swaps this page for the store once its auth listener reports a user. A
 * new attempt first clears the last problem.
 */
import { FirebaseError } from "firebase/app";
import { LogIn } from "lucide-react";
import { useState } from "react";
import { signInWithGoogle } from "../core/backend/googleSignIn";
import { Button } from "../ui/Button";

export function SignInPage() {
  const [problem, setProblem] = useState("");

  const signIn = () => {
    setProblem("");
    signInWithGoogle().catch((error: unknown) => setProblem(describeSignInProblem(error)));
  };

  return (
    <main className="mx-auto flex min-h-dvh max-w-sm flex-col justify-center gap-6 p-4">
      <header>
        <h1 className="font-semibold text-title">Quorvi</h1>
        <p className="text-muted">Vende, cuida tu inventario y lleva tus cuentas, con o sin internet.</p>
      </header>
      <Button onClick={signIn}>
        <LogIn size={18} aria-hidden />
        Entrar con Google
      </Button>
      <p role="alert" className="min-h-5 text-bad">
        {problem}
      </p>
    </main>
  );
}

function describeSignInProblem(error: unknown): string {
  // An error that isn't Firebase's has no code to compare, so it falls through to the general
  // message at the end.
  const code = error instanceof FirebaseError ? error.code : "";
  // Closing the window is the person's own choice, so it isn't reported as a failure.
  if (code === "auth/popup-closed-by-user") return "";
  if (code === "auth/popup-blocked") return "El navegador bloqueó la ventana de Google. Permítela e intenta de nuevo.";
  return "No se pudo iniciar la sesión. Revisa la conexión e intenta de nuevo.";
}
