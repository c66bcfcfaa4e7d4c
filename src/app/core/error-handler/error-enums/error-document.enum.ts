export enum ErrorDocumentEnum {
  COURRIER_DOCUMENT_ERROR = 'CourrierDocumentError',
  DOWNLOAD_ATTESTATION_POSITION_ERROR = 'DownloadAttestationPositionError',
  DOWNLOAD_ATTESTATION_PRET_ERROR = 'DownloadAttestationPretError',
}
