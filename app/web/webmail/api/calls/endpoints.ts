/** The addresses of the server's services. */
export interface Endpoints {
  /** Empty when the client talks to the server of its own page. */
  HOST_NAME: string;
  API_PATH: string;
  WS_PATH: string;
  FILE_UPLOAD_PATH: string;
  ATTACHMENT_UPLOAD_PATH: string;
  IMAGE_UPLOAD_PATH: string;
}

export function endpointsOf(hostName: string, page: { protocol: string; host: string }): Endpoints {
  const HOST_NAME = hostName.replace(/\/+$/, '');
  const API_PATH = `${HOST_NAME}/webmail/api/jsonrpc/`;
  const ownHost = /https?:\/\/([^/]+)/.exec(HOST_NAME)?.[1];
  const isSecure = (ownHost ? HOST_NAME : page.protocol).startsWith('https');
  return {
    HOST_NAME,
    API_PATH,
    WS_PATH: `${isSecure ? 'wss' : 'ws'}://${ownHost ?? page.host}/webmail/ws/im`,
    FILE_UPLOAD_PATH: `${API_PATH}upload`,
    ATTACHMENT_UPLOAD_PATH: `${API_PATH}attachment-upload`,
    IMAGE_UPLOAD_PATH: `${API_PATH}image-upload`,
  };
}
