import {
  SIGN_IN_CLIENT_ID,
  SIGN_IN_POOL,
  SIGN_IN_REDIRECTS,
  SIGN_IN_REGION,
  SIGN_IN_URL,
} from '../service-settings.ts';

const pool = SIGN_IN_POOL.trim();

/** The sign-in service: a pool of users whose pages and endpoints follow OAuth 2.0. */
export const authConfig = {
  domain: SIGN_IN_URL.trim().replace(/\/+$/, ''),
  issuer: pool && `https://cognito-idp.${SIGN_IN_REGION.trim()}.amazonaws.com/${pool}`,
  clientId: SIGN_IN_CLIENT_ID.trim(),
  redirectUris: SIGN_IN_REDIRECTS.split(',')
    .map((address) => address.trim())
    .filter(Boolean),
  scopes: ['openid', 'email', 'profile', 'aws.cognito.signin.user.admin'],
};

/** Whether this build can sign anyone in. */
export const authConfigured =
  authConfig.domain !== '' &&
  authConfig.issuer !== '' &&
  authConfig.clientId !== '' &&
  authConfig.redirectUris.length > 0;
