import type { AuthErrorCode } from '../../shared/auth-state.ts';

/** Why nobody was signed in. The page has a text for each code and shows the detail below it. */
export class AuthFlowError extends Error {
  override readonly name: string = 'AuthFlowError';
  readonly code: AuthErrorCode;
  readonly detail?: string;

  constructor(code: AuthErrorCode, message: string, detail?: string) {
    super(message);
    this.code = code;
    this.detail = detail;
  }
}

/** The service has answered, and refused: asking again changes nothing. */
export class TokenEndpointError extends AuthFlowError {
  override readonly name = 'TokenEndpointError';
  readonly oauthError: string;

  constructor(oauthError: string, detail?: string) {
    super('unknown', `token endpoint rejected the request: ${oauthError}`, detail);
    this.oauthError = oauthError;
  }
}
