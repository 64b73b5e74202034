#!/bin/sh
# Fetches a Chromium out of npm's registry, with the libraries that a bare Linux lacks. `findChromium` looks for it here.
set -e
here=$PWD/node_modules/.cache/chromium
mkdir -p "$here"
cd "$here"
echo 'No Chrome or Chromium is installed. Fetching one from npm (76 MB).'
tar -xzf "$(npm pack --loglevel=error @sparticuz/chromium@158.0.1)"

unpack() { node -e 'process.stdin.pipe(zlib.createBrotliDecompress()).pipe(process.stdout)' <"package/bin/$1.br"; }
unpack al2023.tar | tar -x
unpack chromium >headless_shell
chmod +x headless_shell
rm -r package ./*.tgz

printf '#!/bin/sh\nLD_LIBRARY_PATH="%s/lib" exec "%s/headless_shell" "$@"\n' "$here" "$here" >launcher
chmod +x launcher
./launcher --version
mv launcher chromium
