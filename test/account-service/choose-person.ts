/** Goes through the sign-in page as a browser does, and gives the page that the program answers with at its end. */
export async function choosePerson(signInAddress: string, choice: string): Promise<Response> {
  const cookies = new Map<string, string>();
  for (let address = signInAddress; ; ) {
    const cookie = Array.from(cookies, ([name, value]) => `${name}=${value}`).join('; ');
    const response = await fetch(address, { redirect: 'manual', headers: { cookie } });
    for (const set of response.headers.getSetCookie()) {
      const [, name = '', value = ''] = /^([^=]+)=([^;]*)/.exec(set) ?? [];
      cookies.set(name, value);
    }
    const location = response.headers.get('location');
    if (location) address = new URL(location, address).href;
    else if (new URL(address).pathname.startsWith('/sign-in/')) address += `/${choice}`;
    else return response;
  }
}
