/** Where the account's cloud profiles are made and deleted, as people are told it; a build can name another address. */
export const DEFAULT_WEB_APP = 'app.brannick.example';
