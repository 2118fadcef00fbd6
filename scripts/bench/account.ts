/** A new account on the backend of a measured application, and how to ask for its data. A refusal ends the measure. */
export async function newAccount(
  url: string,
  wishes: { family?: boolean; registered?: boolean; years?: { photo: string } } = {},
) {
  async function ask(path: string, body?: object, token = '') {
    const headers = { 'Content-Type': 'application/json', Token: token }
    const response = await fetch(new URL(path, url), {
      method: body ? 'POST' : 'GET',
      headers,
      body: JSON.stringify(body),
    })
    return response.json()
  }
  const { token, user }: { token: string; user: { phone?: string } } = await ask('/sandbox-control/account', wishes)

  async function api<Data>(path: string, body?: object): Promise<Data> {
    const { code, data } = await ask(`/api${path}`, body, token)
    if (String(code) !== '200') throw new Error(`${path} was refused: ${code}`)
    return data
  }
  return { token, phone: user.phone, api }
}
