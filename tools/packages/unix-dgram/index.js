exports.createSocket = () => {
  throw new Error('The media server is reached by web socket only');
};
